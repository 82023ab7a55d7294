/*
 * Feeds made-up pushes to `pushInfo` and checks where each one ends up: as a notice, in
 * `pushAction`, among the open alarms, with the listeners of `onPushAbout` or in a change of
 * household. Routing, dialogs and views are mocked, while the stores and local storage are real
 * and requests go to `fakeBackEnd`. The two stores are shared by all tests, so `beforeEach` puts
 * back the states that hold pushes back, and a test that alters anything else has to restore it
 * itself.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { storeCommunityList } from '@/backend/store/communities'
import { useMemberUpgradeStore } from '@/backend/store/memberUpgrade'
import { showNotice } from '@/device/dialogs/notice'
import { $alert, $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { isAlarmOpen } from '@/shell/router/frontView'
import { activePage } from '@/shell/router/views'
import { awaitTestPush } from './deliveryCheck'
import { onPushAbout } from './pushedChanges'
import { pushInfo } from './receipt'
import { pushAction } from './routing'

vi.mock('@/shell/router/views', () => ({
  activePage: vi.fn(() => 'index'),
  goHome: vi.fn(),
  openPage: vi.fn(),
  routerOf: () => ({ currentRoute: { name: 'index' } }),
}))
vi.mock('@/backend/community/builderCheck')
vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/router/screens')
// Resolves to false, an untapped notice, so `pushAction` stays uncalled unless a test answers true
// for one notice.
vi.mock('@/device/dialogs/notice', () => ({ showNotice: vi.fn(() => Promise.resolve(false)) }))
vi.mock('./routing')

const store = useAppStore()
const upgrade = useMemberUpgradeStore()

const push = (FeatureName?: string, Details?: unknown, foreground = true) => ({
  title: 'Hi',
  message: 'There is news',
  additionalData: { foreground, FeatureName, Details },
})
/**
 * Without a `FeatureName`, `pushInfo` takes the message itself as a command.
 */
const command = (message: string) => ({ message, additionalData: { foreground: true } })

const homes = '/App/getUserCommunityTabletList'

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  // A visitor's membership is enough. With none stored, `pushInfo` would drop every ordinary push
  // in the foreground, and most tests here would see nothing.
  storeMembership({ loginType: 0 })
  updateDeviceRecord({ code: 'DEVICECODE000001', AuthorizationToken: 'token', time: '2099-01-01' })
  store.systemMaintenance = { open: false, info: null }
  upgrade.isMemberUpgradeProgress = false
})

it('shows what comes while the app is in front, and opens it when it is tapped', async () => {
  pushInfo(push('payment', '{"ComId":"first"}'))
  expect(showNotice).toHaveBeenCalledWith({ title: 'Hi', message: 'There is news' })
  // Lets the `then` in `showPush` run first, so that the missing call means an untapped notice and
  // not one still pending.
  await Promise.resolve()
  expect(pushAction).not.toHaveBeenCalled()

  vi.mocked(showNotice).mockResolvedValueOnce(true)
  pushInfo(push('payment', '{"ComId":"first"}'))
  await vi.waitFor(() => expect(pushAction).toHaveBeenCalledWith(push('payment', { ComId: 'first' }), 'tipClick'))
})

it('opens at once what was tapped outside the app', () => {
  pushInfo(push('payment', undefined, false))
  expect(pushAction).toHaveBeenCalledWith(push('payment', undefined, false), 'enter')
  expect(showNotice).not.toHaveBeenCalled()
})

it.each([
  ['maintenance', () => (store.systemMaintenance = { open: true, info: null })],
  ['a member upgrade', () => (upgrade.isMemberUpgradeProgress = true)],
])('leaves the person alone during %s, but takes what the app is waiting for', async (_, begin) => {
  begin()
  fakeBackEnd({ '/Device/NotificationCheck': () => success('asked') })
  // Has to be waiting before the pushes come. The test push even arrives before the answer to the
  // request, and the result still holds both: 'asked' from the back end and 'came' from the push.
  const test = awaitTestPush(14)
  pushInfo(push('payment'))
  pushInfo(push('payment', undefined, false))
  pushInfo(command('[綁定取消]3樓'))
  pushInfo(command('[notification]came]more'))
  // The two token messages are cut differently: '[notification]came]more' yields 'came', whereas
  // '[security]a]b' keeps its inner bracket and yields 'a]b'.
  pushInfo(command('[security]a]b'))
  for (const shown of [showNotice, pushAction, $alert]) expect(shown).not.toHaveBeenCalled()
  expect(await test).toEqual({ Token: 'asked', ValidToken: 'came' })
  expect(store.removeTabletStatus).toEqual({ status: 'receive', token: 'a]b' })
})

it('shows nothing else over a sign-in that is due, but opens what was tapped, which waits for it', () => {
  localStorage.removeItem('Membership')
  for (const received of [push('payment'), command('[綁定取消]3樓')]) pushInfo(received)
  for (const shown of [showNotice, pushAction, $alert]) expect(shown).not.toHaveBeenCalled()
  // A tapped push is handed on before `pushInfo` looks for a membership, unlike the two above.
  pushInfo(push('payment', undefined, false))
  expect(pushAction).toHaveBeenCalledOnce()
})

it('shows a lesser alarm like any other push, with its sign, and an urgent one until somebody answers', () => {
  const alarm = (TagLevel?: number | string) => ({ ...push('BA-alert', { TagLevel }), subtitle: '安全門' })
  for (const level of [1, '2']) {
    pushInfo(alarm(level))
    const icon = '/static/img/BA-alert/ba_L1L2_icon.png'
    expect(showNotice).toHaveBeenLastCalledWith({ title: 'Hi', message: 'There is news', subtitle: '安全門', icon })
  }
  expect(useOpenAlarms().news).toEqual([])
  for (const level of ['3', 4, undefined]) pushInfo(alarm(level))
  // The newest alarm comes first. The text '3' is turned into a number, and a missing level
  // becomes 0, which counts as urgent here although it is below 1 and 2.
  expect(useOpenAlarms().news.map(({ level }) => level)).toEqual([0, 4, 3])
  expect(showNotice).toHaveBeenCalledTimes(2)
})

it('tells the open pages what each push is about', () => {
  const heard: (string | undefined)[] = []
  const pages = effectScope()
  pages.run(() => {
    onPushAbout(['postal'], ({ ComId = 'any home' }) => heard.push(`parcel in ${ComId}`))
    onPushAbout('anything', ({ FeatureName }) => heard.push(FeatureName))
  })
  pushInfo(push('postal', { ComId: 'first' }))
  // An identical push must be heard again. `announcePush` stores a new object each time, and the
  // synchronous watcher runs before the next push can replace it.
  pushInfo(push('postal', { ComId: 'first' }))
  // Matched by the `FeatureName` in the details, but the handler gets 'Default', because the
  // fields of the push are laid over those of the details.
  pushInfo(push('Default', { FeatureName: 'postal', ComId: 'second' }))
  // An empty value is left out before the handler is called, so the handler's own default, 'any
  // home', applies.
  pushInfo(push('postal', { ComId: null }))
  pushInfo(push('vote'))
  pages.stop()
  pushInfo(push('vote'))
  const parcel = ['parcel in first', 'postal']
  expect(heard).toEqual([...parcel, ...parcel, 'parcel in second', 'Default', 'parcel in any home', 'postal', 'vote'])
})

it('marks the orders only for an order that is done', () => {
  pushInfo(push('serviceOrderDetail'))
  // Null holds only as long as no earlier test has marked an order, since `beforeEach` doesn't
  // reset this field.
  expect(store.hasOrderIsQuotedAndUnread).toBeNull()
  pushInfo({ ...push('serviceOrderDetail'), title: '訂單完成通知' })
  expect(store.hasOrderIsQuotedAndUnread).toBe(true)
})

it('offers to move home when the office has activated a household, and says honestly how it went', async () => {
  storeCommunityList([{ id: 'old', community: '', default_community: true }])
  store.setComInfo()
  let isWilling = true
  fakeBackEnd({
    // The stored list knows only 'old', so 'new' is the household to offer, and its `tablet_note`
    // has to turn up in the question.
    [homes]: () => ({ body: [{ id: 'new', tablet_note: 'A棟3樓' }] }),
    '/SetUserDefaultCommunity/new': () => (isWilling ? success(null) : refused(400000, 200)),
  })
  vi.mocked($confirm).mockResolvedValue(true)
  pushInfo(command('register_device'))
  await vi.waitFor(() => expect($showToast).toHaveBeenLastCalledWith('已變更現居社區'))
  expect($confirm).toHaveBeenCalledWith(
    expect.objectContaining({ confirmText: expect.stringContaining('A棟3樓') as string }),
  )
  isWilling = false
  pushInfo(command('register_device'))
  await vi.waitFor(() => expect($showToast).toHaveBeenLastCalledWith('變更現居社區失敗，請稍後再試'))
})

it('shows a new household although the host can not name it', async () => {
  const { to } = fakeBackEnd({ [homes]: () => refused(500000, 500) })
  pushInfo(command('register_device'))
  await vi.waitFor(() => expect(to('GetUserCommunityList')).toHaveLength(1))
})

it('covers no alarm with the news that a household is gone', async () => {
  fakeBackEnd({})
  isAlarmOpen.value = true
  pushInfo(command('[綁定取消]3樓'))
  // Gives a wrong alert time to show up. The news is then put off and not dropped: it follows once
  // the alarm has closed.
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect($alert).not.toHaveBeenCalled()
  isAlarmOpen.value = false
  await vi.waitFor(() => expect($alert).toHaveBeenCalledOnce(), 3000)
})

it('says nothing about the households that a check of the pushes moves', async () => {
  const { sent } = fakeBackEnd({})
  vi.mocked(activePage).mockReturnValue('notificationCheck')
  pushInfo(command('register_device'))
  // Set back straight after the push, so the page that was in front on arrival must be the one
  // that counts. It is also needed for the next test, as `clearAllMocks` keeps return values.
  vi.mocked(activePage).mockReturnValue('index')
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(sent).toEqual([])
})

it('says nothing about households that the phone only takes along', () => {
  const { sent } = fakeBackEnd({})
  store.renewDeviceStatus = true
  pushInfo(command('register_device'))
  // The flag covers a single message: the push that it silences also clears it, so a later
  // activation is announced again.
  expect([sent, store.renewDeviceStatus]).toEqual([[], false])
})
