/*
 * Plays the realtime database and the user against the real notice code. `tell` hands it a new
 * control object, `tap` presses a button in an open dialog, and `shown` waits until exactly the
 * given titles are open. Store page and navigation are mocked, so their calls show what a tap has
 * led to. The notice code keeps its state between tests, above all whether a dialog is open, so
 * each test taps its last dialog away; one left waiting could silence the tests after it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { noticeControlRef, type NoticeControl } from '@/backend/live/realtimeDatabase'
import { useAppStore } from '@/backend/store/appStore'
import { usePlusPayStore } from '@/backend/store/plusPay'
import { clearMemberState } from '@/backend/store/state'
import { openStorePage } from '@/device/openAddress'
import { backIn } from '../router/screens'
import { showPageNotice, triggerUpdateNotice } from './updateNotices'
import { activePage, routerOf } from '../router/views'

vi.mock('@/device/openAddress')
vi.mock('../router/screens')
vi.mock('../router/views')

let tell: (control: NoticeControl | null) => void
vi.spyOn(noticeControlRef, 'listen').mockImplementation((handler) => {
  // Keeps the handler that `triggerUpdateNotice` subscribes, so that a test can deliver changes
  // itself.
  tell = handler
  return () => {}
})
// Outside the service pages, the parameters are read from the main router's current route. The
// bare mock returns undefined, and reading the route from that would throw.
vi.mocked(routerOf, { partial: true }).mockReturnValue({ currentRoute: { params: {} } } as never)

const dialogs = () =>
  [...document.querySelectorAll('dialog[open]')].map((dialog) => dialog.querySelector('h2')?.textContent)
/**
 * Called without titles, it expects no open dialog. It passes as soon as the state fits, so a test
 * that nothing changes has to call `settle` first.
 */
const shown = (...titles: string[]) => vi.waitFor(() => expect(dialogs()).toEqual(titles))
/**
 * Does nothing if no open dialog has a button with exactly this text. The mistake then shows in
 * the next expectation.
 */
const tap = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('dialog[open] button')].find((each) => each.textContent === text)?.click()
const settle = () => new Promise((resolve) => setTimeout(resolve, 20))

const update = { open: 1, AppVersion: '99.0', title: '新版本', content: '' }
const notice = { open: 1, title: '公告', content: '' }

beforeEach(() => {
  // Forgets the recorded calls but keeps the implementations set up above, which
  // `triggerUpdateNotice` needs below.
  vi.clearAllMocks()
  localStorage.clear()
  triggerUpdateNotice()
})
afterEach(() => document.querySelectorAll('dialog').forEach((dialog) => dialog.remove()))

it('tells of an update before anything else, and hands the wallet its notice', async () => {
  tell(null)
  tell({ update: [update], notice: [notice], plusPay: [{ open: 1, content: '錢包維護' }] })
  await shown('新版本')
  expect(usePlusPayStore().PlusPayNoticeData?.content).toBe('錢包維護')
  // Arrives while the first dialog is open. It must neither replace that dialog nor get lost: it
  // is counted as a change and shown after the tap.
  tell({ update: [{ ...update, title: '更新的版本' }] })
  await settle()
  await shown('新版本')
  tap('下次')
  await shown('更新的版本')
  tap('立即更新')
  await vi.waitFor(() => expect(openStorePage).toHaveBeenCalledOnce())
  tell({ notice: [notice] })
  await shown('公告')
  // The latest control object has no `plusPay`, so the earlier wallet notice has to be gone too.
  expect(usePlusPayStore().PlusPayNoticeData).toBeNull()
  tap('確定')
  await shown()
})

it('lets nobody pass a forced update until it is lifted', async () => {
  tell({ update: [{ ...update, compulsion: 1 }] })
  await shown('新版本')
  tap('確定')
  await vi.waitFor(() => expect(openStorePage).toHaveBeenCalledOnce())
  await shown('新版本')
  // Lifting the update leaves the open dialog alone. After the next tap the code looks once more,
  // finds nothing and stops.
  tell({})
  tap('確定')
  await settle()
  await shown()
})

it.each([
  ['a forced update', { update: [{ ...update, compulsion: 1 }] }, '新版本'],
  ['a notice', { notice: [{ ...notice, compulsion: true }] }, '公告'],
])('shows %s again after a sign-out, without acting on it', async (_, control, title) => {
  tell(control)
  await shown(title)
  // The sign-out closes the dialog and counts as a change, which makes the same entry come up
  // again.
  clearMemberState()
  await settle()
  await shown(title)
  // A dialog closed by the sign-out is no confirmation, so neither the store page nor the way back
  // may have been taken.
  expect([openStorePage, backIn].flatMap((act) => vi.mocked(act).mock.calls)).toEqual([])
  tell({})
  tap('確定')
  await settle()
  await shown()
})

it('is silent about a version that nobody wants to hear of again, not about the next or anything else', async () => {
  const ignorable = { ...update, ignore: 1 }
  tell({ update: [ignorable] })
  await shown('新版本')
  tap('不再出現')
  await shown()
  tell({ update: [ignorable] })
  await settle()
  await shown()
  tell({ update: [ignorable], notice: [notice] })
  await shown('公告')
  tap('確定')
  // Follows the tap without a pause, so it may come while the notice is still being wound up. It
  // has to be shown in either case.
  tell({ update: [{ ...ignorable, AppVersion: '99.0.1' }] })
  await shown('新版本')
  tap('下次')
  await shown()
  expect(openStorePage).not.toHaveBeenCalled()
})

it('shows once what is meant for a page, and leads back from it', async () => {
  const store = useAppStore()
  vi.mocked(activePage).mockReturnValue('index')
  tell({ notice: [{ ...notice, page: ['serviceOption'], param: [{ key: 'serviceId', value: 7 }], compulsion: true }] })
  // On `index` the notice doesn't fit, but it stays in the store for `showPageNotice` to find
  // later.
  await settle()
  vi.mocked(activePage).mockReturnValue('serviceOption')
  store.setServiceDataIntroData({ service_id: 8 })
  await showPageNotice()
  await shown()
  store.setServiceDataIntroData({ service_id: 7 })
  // Not awaited, because the promise lasts until the dialog is closed. The service id must be read
  // before the first pause, or the clearing in the next line would lose 7 and the notice with it.
  void showPageNotice()
  store.clearServiceDataAllData() // the page does this while it loads
  await shown('公告')
  store.setServiceDataIntroData({ service_id: 7 })
  // The dialog is still open, so this call returns at once and no second one appears.
  void showPageNotice()
  await settle()
  await shown('公告')
  tap('確定')
  await vi.waitFor(() => expect(backIn).toHaveBeenCalledWith('main'))

  // With the login screen in front, the way back has to be taken there and not in the main view.
  store.loginPageOpen = true
  void showPageNotice()
  await shown('公告')
  tap('確定')
  await vi.waitFor(() => expect(backIn).toHaveBeenCalledWith('loginScreen'))
  expect(backIn).toHaveBeenCalledTimes(2)
})
