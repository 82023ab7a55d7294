/*
 * Runs `useAction` with work that fails, hangs or succeeds, and checks which handler or dialog
 * answers and how often the work starts. The dialogs are mocked, so "try again" is pressed by
 * calling the function that `$errorAlert` received as its first argument. An `effectScope` plays
 * the page where leaving it matters; elsewhere the action runs without a scope. The store and the
 * `changes` counter are shared by all tests, so a test restores the connection state it alters and
 * compares the counter with its earlier value.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { ApiFailure, LostWrite, sendRequest } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { recordCrashError } from '@/base/crashLog'
import { $alert, $errorAlert, $loadingHide, $loadingShow } from '../dialogs/dialogs'
import { NotSent, outcomesTold } from '../dialogs/outcomes'
import { useAction } from './useAction'
import { changes, useLoad } from './useLoad'

vi.mock('../dialogs/dialogs')
vi.mock('@/base/crashLog')
beforeEach(() => vi.clearAllMocks())

const refusal = (status: number, Code: number) =>
  new ApiFailure(status, new Headers(), { Status: 0, Data: null, ErrorMessage: { Code, Description: '' } })

// The first error has handlers for both its code and its status, and the code wins. 403999 has
// none of its own and falls back to 403, and an error that is no `ApiFailure` goes straight to
// `default`.
it.each([
  ['code', refusal(403, 401000)],
  ['status', refusal(403, 403999)],
  ['default', refusal(500, 500000)],
  ['default', new Error('no answer')],
])('picks the handler by %s', async (expected, error) => {
  const shown = vi.fn<(handler: string) => void>()
  const errors = { 401000: () => shown('code'), 403: () => shown('status'), default: () => shown('default') }
  await useAction(() => Promise.reject(error), { errors }).run()
  expect(shown).toHaveBeenCalledExactlyOnceWith(expected)
  expect($errorAlert).not.toHaveBeenCalled()
})

// A lost write counts as `unknown` even though the connection is down by then, because that check
// comes before the one for the network.
it.each<[string, Error]>([
  ['unknown', new LostWrite('lost')],
  ['default', refusal(500, 500000)],
  ['offline', new TypeError('Failed to fetch')],
])('reports as %s whether the server may have done it: %s', async (expected, error) => {
  const shown = vi.fn<(handler: string) => void>()
  const store = useAppStore()
  const errors = { unknown: () => shown('unknown'), 500000: () => shown('default'), offline: () => shown('offline') }
  // The connection drops inside the work, since `run` would otherwise stop at its first check and
  // never send.
  const work = () => {
    store.onLineType = expected === 'default' ? 1 : 0 // the connection is lost while sending
    return Promise.reject(error)
  }
  await useAction(work, { errors }).run()
  // Back online for the tests that follow, as the store outlives this one.
  store.onLineType = 1
  expect(shown).toHaveBeenCalledExactlyOnceWith(expected)
})

it.each([
  ['a refusal, as somebody else may have been faster', refusal(409, 409000), 1],
  ['no failure of the host', refusal(500, 500000), 0],
])('has the pages read again after %s', async (_, error, readings) => {
  const before = changes.value
  await useAction(() => Promise.reject(error)).run()
  expect(changes.value - before).toBe(readings)
})

it('says that there is no network before it does anything', async ({ onTestFinished }) => {
  const store = useAppStore()
  store.onLineType = 0
  // Registered as a clean-up, so that the store is back online even if an expectation fails.
  onTestFinished(() => void (store.onLineType = 1))
  const work = vi.fn(() => Promise.resolve())
  const offline = vi.fn()
  await useAction(work, { errors: { offline } }).run()
  expect(work).not.toHaveBeenCalled()
  expect(offline).toHaveBeenCalledOnce()
})

it('ignores a second tap while it runs and shortly after, but not "try again"', async ({ onTestFinished }) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const work = vi.fn(() => Promise.reject(new Error('no answer')))
  const { run } = useAction(work, { cooldown: 500 })
  const first = run()
  // Ignored because `busy` is set before the work starts; the call after `await first` is ignored
  // because the cooldown of 500 ms still holds it.
  await run()
  await first
  await run()
  expect(work).toHaveBeenCalledOnce()
  // The retry lifts the cooldown and runs at once. It then starts a cooldown of its own, which the
  // 500 ms below let pass before the third run.
  await vi.mocked($errorAlert).mock.calls[0]?.[0]?.()
  expect(work).toHaveBeenCalledTimes(2)
  await vi.advanceTimersByTimeAsync(500)
  await run()
  expect(work).toHaveBeenCalledTimes(3)
})

it('ignores a second tap while "try again" runs, although the cooldown ends', async ({ onTestFinished }) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // Fails once and then never ends, so the retry is still running when the first cooldown would be
  // over.
  const work = vi.fn(() => new Promise(() => {})).mockRejectedValueOnce(new Error('no answer'))
  const { run, again } = useAction(work, { cooldown: 500 })
  await run()
  void again()
  // Had `again` left the first timer running, it would clear `busy` here and let the next tap
  // through.
  await vi.advanceTimersByTimeAsync(500)
  void run()
  expect(work).toHaveBeenCalledTimes(2)
})

// What holds a push back is a request that is under way, not an action that is merely busy. The
// first half therefore goes through `sendRequest`, and the second uses a promise that sends
// nothing.
it('has a push wait for the answer to what is being sent, but not for a person', async ({ onTestFinished }) => {
  vi.useFakeTimers()
  onTestFinished(() => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })
  let respond = () => {}
  const answer = new Promise<Response>((resolve) => (respond = () => resolve(new Response('{"Status":1}'))))
  vi.stubGlobal('fetch', () => answer)
  const order = () => sendRequest({ base: 'http://localhost', path: '/Order', method: 'POST' })
  const sending = useAction(order).run()
  const open = vi.fn()
  void outcomesTold().then(open)
  await vi.advanceTimersByTimeAsync(3000)
  expect(open).not.toHaveBeenCalled()
  respond()
  await sending
  await vi.advanceTimersByTimeAsync(2000)
  expect(open).toHaveBeenCalledOnce()

  void useAction(() => new Promise(() => {})).run()
  // The same `open` is used again, so the expected count rises from one to two, although this
  // action never ends.
  void outcomesTold().then(open)
  await vi.advanceTimersByTimeAsync(100)
  expect(open).toHaveBeenCalledTimes(2)
})

it('says nothing if the user has decided against sending', async () => {
  await useAction(() => Promise.reject(new NotSent())).run()
  expect($errorAlert).not.toHaveBeenCalled()
})

it('runs the follow-up after the spinner is gone', async () => {
  const followUp = vi.fn()
  await useAction(() => Promise.resolve(followUp), { spinner: true }).run()
  expect($loadingShow).toHaveBeenCalledOnce()
  expect(followUp).toHaveBeenCalledAfter(vi.mocked($loadingHide))
})

it('shows nothing once its page is gone', async () => {
  const followUp = vi.fn()
  const page = effectScope()
  const running = page.run(() =>
    Promise.all([useAction(() => Promise.resolve(followUp)).run(), useAction(() => Promise.reject(new Error())).run()]),
  )
  // Both actions have started but not settled, so the scope ends before either a follow-up or an
  // error could show.
  page.stop()
  await running
  expect(followUp).not.toHaveBeenCalled()
  expect($errorAlert).not.toHaveBeenCalled()
})

it('sends nothing again from a page that has been left while its error was shown', async () => {
  const work = vi.fn(() => Promise.reject(new Error()))
  const page = effectScope()
  await page.run(() => useAction(work).run())
  page.stop()
  // Pressing "try again" after the page has gone: the work isn't repeated, and `$alert` tells the
  // person instead.
  vi.mocked($errorAlert).mock.calls[0]?.[0]?.()
  expect(work).toHaveBeenCalledOnce()
  expect($alert).toHaveBeenCalledOnce()
})

// Two reports mean one from `useAction` and one from `useLoad`. The network failures are
// TypeErrors too and are told apart by their message.
it.each([
  [new TypeError("Cannot read properties of null (reading 'map')"), 2],
  [new RangeError('Invalid time value'), 2],
  [new TypeError('Failed to fetch'), 0],
  [new TypeError('Load failed'), 0],
  [refusal(500, 500000), 0],
])('logs only programming errors, as useLoad does: %s', async (error, reports) => {
  const fail = () => Promise.reject(error)
  await useAction(fail).run()
  // With `immediate: false` only the explicit `load` runs, so each composable fails exactly once.
  await useLoad(fail, null, { immediate: false }).load()
  expect(recordCrashError).toHaveBeenCalledTimes(reports)
})
