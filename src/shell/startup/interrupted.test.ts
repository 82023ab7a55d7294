/*
 * Checks what tellInterrupted reports after the app ended in the middle of a send or payment. Each
 * test starts work through sendOnce or payOnce that never settles, simulates a restart, and reads
 * the mocked dialogs to see what was told. Local storage carries the records across that restart,
 * so it is emptied before each test.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { LostWrite, type ApiResponse } from '@/backend/http'
import { storeMembership } from '@/backend/session/membership'
import { removeMember } from '@/backend/session/signOut'
import { deviceAlert, deviceConfirm } from '@/device/dialogs/dialogs'
import { payOnce, sendOnce } from '../dialogs/sendOnce'
import { openPageByText } from '../router/views'

vi.mock('@/device/dialogs/dialogs')
vi.mock('../router/views')
vi.mock('../router/screens', () => ({ openInMainView: (open: () => unknown) => open() }))

const unanswered = () => new Promise<never>(() => {})
/**
 * Calls `begin` before hanging, so the payment counts as begun when the app ends.
 */
const unpaid = (begin: () => void) => {
  begin()
  return unanswered()
}

beforeEach(() => {
  localStorage.clear()
  vi.clearAllMocks()
  vi.mocked(deviceConfirm).mockResolvedValue(1)
})

/** The app ends, and starts anew. */
async function restart() {
  // Fresh modules lose everything held in memory, while local storage and the mocks' call lists
  // stay.
  vi.resetModules()
  const { tellInterrupted } = await import('./interrupted')
  // Two overlapping calls must still produce one notice.
  await Promise.all([tellInterrupted(), tellInterrupted()]) // at the start, and after a sign-in
}

it('tells once what was cut off, and opens the page that shows what became of it', async () => {
  void sendOnce({ subject: 'visitor 7', title: '訪客登記' }, unanswered)
  const page = { name: 'billDetail', params: { billId: '1001' } }
  void payOnce({ subject: 'bill 1001', title: '管理費', way: 'card', page }, unpaid)
  await payOnce({ subject: 'bill 1002', title: '已付', way: 'card', page }, () => Promise.resolve('paid'))
  // This failure reaches the caller while the app still runs, so the restart must not tell of it
  // again.
  const lost = sendOnce({ subject: 'visitor 8', title: '已說明' }, () =>
    Promise.reject<ApiResponse<null>>(new LostWrite()),
  )
  await expect(lost).rejects.toThrow()
  await restart()
  // The second restart shows that a notice already given does not return.
  await restart()
  expect(vi.mocked(deviceAlert).mock.calls.map(([{ title }]) => title)).toEqual(['訪客登記'])
  expect(vi.mocked(deviceConfirm).mock.calls.map(([{ title }]) => title)).toEqual(['管理費'])
  expect(vi.mocked(openPageByText).mock.calls).toEqual([['billDetail', { billId: '1001' }]])
})

it('tells other members only of what belongs to the household', async () => {
  // Only the middle part of the token, between the dots, carries data: the member's id as base64
  // JSON.
  const signIn = (id: string) =>
    storeMembership({ loginType: 3, AccessToken: `.${btoa(JSON.stringify({ ServiceAccountAId: id }))}.` })
  const told = () => vi.mocked(deviceAlert).mock.calls.map(([{ title }]) => title)
  signIn('yijun')
  void sendOnce({ subject: 'new order 8', title: '居家照護' }, unanswered)
  void payOnce({ subject: 'bill 1001', title: '管理費', way: 'card', isShared: true }, unpaid)
  removeMember()
  await restart()
  signIn('zhihao')
  await restart()
  // The list grows over all restarts, so the shared payment appears once and the order waits for
  // its own member.
  expect(told()).toEqual(['管理費'])
  signIn('yijun')
  await restart()
  expect(told()).toEqual(['管理費', '居家照護'])
})

it('does not call interrupted what is still being sent', async () => {
  const { tellInterrupted } = await import('./interrupted')
  // Imported without a reset in between, both modules see the same sends in progress.
  const sending = await import('../dialogs/sendOnce')
  void sending.sendOnce({ subject: 'visitor 7', title: '訪客登記' }, unanswered)
  await tellInterrupted()
  expect(deviceAlert).not.toHaveBeenCalled()
})

it('tells of a locker that may stand open below the notice of an alarm, but not over its page', async () => {
  void sendOnce({ subject: 'locker 7', title: '櫃位' }, unanswered)
  const fire = { Id: 7, CommunityId: '1', TagLevel: 4, CreatedTime: new Date().toISOString() }
  fakeBackEnd({ '/HotUnfinished': () => success({ PublicBAAlert: { Event: fire } }) })
  // The reset turns the pending send into an interrupted one.
  vi.resetModules()
  const { isAlarmOpen } = await import('../router/frontView')
  isAlarmOpen.value = true
  await (await import('@/backend/live/openAlarms')).useOpenAlarms().read()
  const telling = (await import('./interrupted')).tellInterrupted()
  // A timer turn lets pending promise callbacks run first, so a notice shown too early would be
  // caught.
  await new Promise((resolve) => setTimeout(resolve))
  expect(deviceAlert).not.toHaveBeenCalled()
  // Awaiting `telling` before this would hang, as it waits for the alarm's page to close.
  isAlarmOpen.value = false
  await telling
  expect(deviceAlert).toHaveBeenCalledOnce()
})
