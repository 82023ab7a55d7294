/*
 * Tests questions, alerts and error messages on top of mocked device dialogs, together with the
 * action wrapper that reports failures through them. The mocks resolve with a button number, and
 * the tests check what the caller gets: an answer, or undefined if there was none. Several tests
 * keep a dialog open by holding back its promise, to see what happens to calls made meanwhile.
 * Flushing promises then lets the follow-up steps run before the next expectation.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { useAppStore } from '@/backend/store/appStore'
import { clearMemberState } from '@/backend/store/state'
import { deviceAlert, deviceConfirm } from '@/device/dialogs/dialogs'
import { showToast } from '@/device/dialogs/toast'
import { $alert, $confirm, $errorAlert } from './dialogs'
import { formSubmit, useAction } from '../page/useAction'

vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/dialogs/toast')

// Alerts close at once unless a test says otherwise. deviceConfirm isn't reset here, so tests that
// count its calls or replace its behaviour reset it themselves.
beforeEach(() => {
  vi.mocked(deviceAlert).mockReset().mockResolvedValue()
  vi.mocked(showToast).mockReset().mockResolvedValue()
})

// Button 1 confirms and 2 cancels; 0 means that no button was pressed, which counts as a no here.
it.each([
  [1, true],
  [2, false],
  [0, false],
])('takes button %i of a question as %s', async (button, answer) => {
  vi.mocked(deviceConfirm).mockResolvedValue(button)
  expect(await $confirm({ confirmText: '要繼續嗎？' })).toBe(answer)
  expect(deviceConfirm).toHaveBeenLastCalledWith({
    title: '系統訊息',
    message: '要繼續嗎？',
    ok: '確定',
    cancel: '取消',
  })
})

// With cancelActs, 0 must not trigger what the cancel button does, so it gives undefined, while
// button 2 still gives false.
it('takes the back key for no answer if the cancel button does something too', async () => {
  vi.mocked(deviceConfirm).mockResolvedValueOnce(0).mockResolvedValueOnce(2)
  const ask = () => $confirm({ confirmText: '要儲存嗎？', cancelActs: true })
  expect([await ask(), await ask()]).toEqual([undefined, false])
})

it('asks a question once, however often it is called while the dialog is open', async () => {
  const answers: ((button: number) => void)[] = []
  vi.mocked(deviceConfirm).mockReset()
  // Each call adds its resolver to `answers`, so the length tells how many dialogs were opened and
  // a test can close them one by one.
  vi.mocked(deviceConfirm).mockImplementation(() => new Promise((answer) => answers.push(answer)))
  const ask = () => $confirm('刪除留言？')
  const both = [ask(), ask()]
  answers[0]?.(1)
  // The second call gets undefined immediately instead of sharing the answer, so the caller's
  // action can't run twice.
  expect([await Promise.all(both), answers.length]).toEqual([[true, undefined], 1])
  // Once the first dialog has been answered, the same question may open again.
  void ask()
  expect(answers).toHaveLength(2)
  answers[1]?.(2)
})

it('tells when an alert has been closed', async () => {
  const closed = vi.fn()
  // A title of null falls back to the standard title.
  $alert({ alertTitle: null, alertText: '好了' }, closed)
  await flushPromises()
  expect(deviceAlert).toHaveBeenCalledWith({ title: '系統訊息', message: '好了', button: '確定' })
  expect(closed).toHaveBeenCalledOnce()
})

it('takes a dialog that a sign-out closes as unanswered', async () => {
  vi.mocked(deviceConfirm).mockResolvedValueOnce(1).mockResolvedValueOnce(2)
  const callback = vi.fn()
  $alert('已付款', callback)
  const questions = [$confirm('刪除住戶？'), $confirm('登出？')]
  // Runs before the answers have been handled. The device still reports buttons 1 and 2, but both
  // questions give undefined and the alert's callback is dropped.
  clearMemberState()
  expect(await Promise.all(questions)).toEqual([undefined, undefined])
  await flushPromises()
  expect(callback).not.toHaveBeenCalled()
})

it('tells a question that the app has closed from one that was answered', async () => {
  // The index makes the texts differ, as an identical question would be dropped while the first is
  // open. Here null, a dialog closed by the app, gives undefined, whereas 0 gives false.
  const answers = [null, 1, 2, 0].map((button, index) => {
    vi.mocked(deviceConfirm).mockResolvedValueOnce(button)
    return $confirm(`取消訂單 ${index}？`)
  })
  expect(await Promise.all(answers)).toEqual([undefined, true, false, false])
})

it('shows one error alert for failures that come together, and another for a later one', async () => {
  let close = () => {}
  // Both calls would get this one promise; it stays pending until close is called, which keeps the
  // first alert open.
  vi.mocked(deviceAlert).mockReturnValue(new Promise((resolve) => (close = resolve)))
  void $errorAlert()
  void $errorAlert()
  expect(deviceAlert).toHaveBeenCalledTimes(1)
  close()
  await flushPromises()
  // The earlier alert is closed by now, so this failure gets its own.
  void $errorAlert()
  expect(deviceAlert).toHaveBeenCalledTimes(2)
  close()
  await flushPromises()
})

it('offers to try again only where it does, also during the cooldown, and with the same values', async () => {
  // Called without a retry function, so it shows a plain alert and no question.
  void $errorAlert()
  await flushPromises()
  expect(deviceAlert).toHaveBeenCalledWith(expect.objectContaining({ title: '請再試一次', button: '確定' }))

  // The first answer tries again and the second gives up, which ends the loop after two attempts.
  vi.mocked(deviceConfirm).mockReset().mockResolvedValueOnce(1).mockResolvedValueOnce(2)
  const send = vi.fn((parcel: string) => Promise.reject(new Error(parcel)))
  await useAction(send, formSubmit).run('包裹 7')
  await flushPromises()
  expect(deviceConfirm).toHaveBeenCalledWith(expect.objectContaining({ title: '請再試一次', ok: '再試一次' }))
  // The second attempt gets the argument of the first, without the caller passing it again.
  expect(send.mock.calls).toEqual([['包裹 7'], ['包裹 7']])
})

it('asks whether to try again after another error, and no longer once a link has opened another page', async () => {
  let close = () => {}
  vi.mocked(deviceAlert)
    .mockReset()
    .mockImplementation(() => new Promise((resolve) => (close = resolve)))
  let answer: (button: number | null) => void = () => {}
  vi.mocked(deviceConfirm)
    .mockReset()
    .mockImplementation(() => new Promise((resolve) => (answer = resolve)))
  const retry = vi.fn()
  void $errorAlert()
  void $errorAlert(retry)
  // The question has to wait for the open alert, and appears after that has been closed.
  expect(deviceConfirm).not.toHaveBeenCalled()
  close()
  await flushPromises()
  answer(1)
  await flushPromises()
  expect(retry).toHaveBeenCalledOnce()

  void $errorAlert(retry)
  await flushPromises()
  // null stands for a dialog that the app closed, not the member. The question turns into a plain
  // alert, so the old action can't be repeated from there.
  answer(null)
  await flushPromises()
  expect(deviceAlert).toHaveBeenLastCalledWith(expect.objectContaining({ title: '請再試一次', button: '確定' }))
  // Two alerts, the first one and the one after null; retry ran once, for the answer 1.
  expect([vi.mocked(deviceAlert).mock.calls.length, retry.mock.calls.length]).toEqual([2, 1])
  close()
  await flushPromises()
})

it('lets an action run once at a time, only online, and shows its failure once', async () => {
  // Button 2 declines to try again, so a failure leads to exactly one question.
  vi.mocked(deviceConfirm).mockReset().mockResolvedValue(2)
  const store = useAppStore()
  const send = vi.fn(() => Promise.reject(new Error('refused')))
  const { busy, run } = useAction(send)
  void run()
  void run()
  // The second run is ignored while the first is busy.
  expect([send.mock.calls.length, busy.value]).toEqual([1, true])
  await flushPromises()
  expect([vi.mocked(deviceConfirm).mock.calls.length, busy.value]).toEqual([1, false])

  // An error thrown before a promise exists must be reported in the same way, and must not leave
  // the action busy.
  const broken = useAction(() => {
    throw new Error('before anything was sent')
  })
  await broken.run()
  expect([vi.mocked(deviceConfirm).mock.calls.length, broken.busy.value]).toEqual([2, false])

  store.onLineType = 0
  await run()
  // Still one call in all: offline, the action isn't started and a toast is shown instead.
  expect(send).toHaveBeenCalledOnce()
  expect(showToast).toHaveBeenCalledWith('網路狀態異常')
  // Puts the shared store back online.
  store.onLineType = 1
})
