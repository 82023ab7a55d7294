/*
 * Runs the push test against a fake back end and fake timers, so its twenty seconds pass at once.
 * `start` begins a test and returns its controls with the result callback and a reader for the
 * reports sent to `Callback`. Mocks of the push plugin and the renewal functions steer the repair:
 * unless a case changes them, a restart registers at once and the new token is accepted.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { $sleep } from '@/base/data'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { ApiFailure } from '@/backend/http'
import { receiveTestPush } from '@/navigation/push/deliveryCheck'
import { askToSignIn, registerAfresh, sendPushToken } from '@/navigation/push/renewal'
import { restartPushPlugin } from '@/navigation/push/setUp'
import { useAppStore } from '@/backend/store/appStore'
import { $errorAlert } from '@/shell/dialogs/dialogs'
import { usePushTest } from './usePushTest'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/navigation/push/renewal', () => ({
  askToSignIn: vi.fn(),
  registerAfresh: vi.fn(),
  sendPushToken: vi.fn(),
}))
vi.mock('@/navigation/push/setUp', () => ({ restartPushPlugin: vi.fn() }))
vi.mock('@/device/deviceInfo', () => ({ getDeviceInfo: () => Promise.resolve({ model: 'Pixel 9' }) }))

/**
 * The async variant also lets promises settle between timers, which a loop of awaited sleeps needs
 * to get on.
 */
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)
const release = vi.fn()

function start(check?: () => { body: unknown }) {
  let checks = 0
  // Numbered tokens show which of the requested pushes a report belongs to.
  const { to } = fakeBackEnd({ NotificationCheck: check ?? (() => success(`check ${++checks}`)) })
  const onResult = vi.fn()
  const test = usePushTest(onResult)
  void test.checkStart()
  return { ...test, onResult, reports: () => to('Callback').map(({ body }) => JSON.parse(body)) }
}

// Clearing mocks keeps their implementations, so the defaults are set again here. Otherwise a
// rejection set in one case would last into the next.
beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  vi.mocked(sendPushToken).mockResolvedValue()
  vi.mocked(restartPushPlugin).mockImplementation((onRegistration) => {
    onRegistration('new token')
    return release
  })
})
afterEach(() => vi.useRealTimers())

it('succeeds without a repair when the push is there at the seventh second', async () => {
  const { onResult, reports } = start()
  // Six looks have found nothing. The push comes before the seventh, which leaves the loop ahead
  // of the repair; the result follows at second 8.
  await seconds(6.5)
  receiveTestPush('pushed')
  await seconds(2)
  expect(restartPushPlugin).not.toHaveBeenCalled()
  expect(reports()).toEqual([{ Token: 'check 1', ValidToken: 'pushed' }])
  expect(onResult).toHaveBeenCalledExactlyOnceWith('success')
})

it('repairs, fails after twenty seconds, and gives the registration back to the app', async () => {
  const { progress, onResult, reports } = start()
  await seconds(19.5)
  // The repair has requested a second push and the loop is still waiting. It ends at second 20
  // with the report, and the result follows at 21.
  expect([progress.value, reports()]).toEqual([75, []])
  await seconds(2)
  expect(reports()).toMatchObject([{ Token: 'check 2', Model: 'Pixel 9' }])
  expect(onResult).toHaveBeenCalledExactlyOnceWith('fail')
  expect(registerAfresh).not.toHaveBeenCalled()
  expect(release).toHaveBeenCalledOnce()
})

it('keeps the device code, and so the session, when the second test push gets no answer', async () => {
  // The first push is granted and the repair's own request fails with status 500. That counts as
  // doubt, not as a refusal.
  const checks = [success('check 1'), refused(500000, 500)]
  const { onResult } = start(() => checks.shift() ?? refused(500000, 500))
  await seconds(22)
  expect(registerAfresh).not.toHaveBeenCalled()
  expect(onResult).toHaveBeenCalledExactlyOnceWith('fail')
})

it('asks for a new sign-in after the result has been read, if the phone had to get a new device code', async () => {
  // Status 400 counts as a refusal, so the repair goes on to `registerAfresh`.
  const refusal = new ApiFailure(400, new Headers(), { Status: 0, Data: null, ErrorMessage: null })
  vi.mocked(sendPushToken).mockRejectedValue(refusal)
  vi.mocked(registerAfresh).mockResolvedValue(true)
  const store = useAppStore()
  // The description page still belongs to reading the result; only the move to 'setting' lets the
  // sign-in question through.
  store.viewName = 'notificationDesc'
  const { onResult } = start()
  await seconds(22)
  expect(onResult).toHaveBeenCalledOnce()
  expect(askToSignIn).not.toHaveBeenCalled()
  store.viewName = 'setting'
  await seconds(1)
  expect(askToSignIn).toHaveBeenCalledOnce()
})

it('neither restores the device nor shows a result once it is cancelled', async () => {
  const refusal = new ApiFailure(400, new Headers(), { Status: 0, Data: null, ErrorMessage: null })
  // The repair starts at second 7 and its refusal arrives at 9, so cancelling at 8 falls in
  // between. The repair then has to stop before `registerAfresh`.
  vi.mocked(sendPushToken).mockImplementation(() => $sleep(2000).then(() => Promise.reject(refusal)))
  const { cancel, onResult, reports } = start()
  await seconds(8)
  cancel()
  await seconds(30)
  expect(release).toHaveBeenCalledOnce()
  expect(registerAfresh).not.toHaveBeenCalled()
  expect([onResult.mock.calls, reports()]).toEqual([[], []])
})

it('becomes idle with an error message when the check is refused', async () => {
  // The very first request fails, so the test ends before any waiting.
  const { progress } = start(() => refused(500000, 200))
  await seconds(1)
  expect(progress.value).toBeNull()
  expect($errorAlert).toHaveBeenCalledOnce()
})

it('says nothing about pushes once the network is lost', async () => {
  const store = useAppStore()
  const { progress, onResult } = start()
  await seconds(5)
  // The loop doesn't watch the network. The loss is noticed when the twenty seconds are over, and
  // then gives an error instead of 'fail'.
  store.onLineType = 0
  await seconds(20)
  store.onLineType = 1
  expect([progress.value, onResult.mock.calls]).toEqual([null, []])
  expect($errorAlert).toHaveBeenCalledOnce()
})
