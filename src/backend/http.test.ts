/*
 * Checks how a request's outcome is sorted into done, refused or in doubt, and when a write is
 * sent again. Most tests give the fake back end an answer for a path, send through the real
 * `sendRequest`, and look at the error's class or at what was sent. The held promise and the queue
 * of settings in `./http` are module state that outlives a single test, so a hold must be released
 * before the next request.
 */
import { expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from './fakeBackEnd'
import { askHost, dataOf, holdRequests, LostWrite, sendRequest } from './http'

/**
 * Not an `ApiFailure`, so `isLost` takes it for a response that never came.
 */
function lose(): never {
  throw new TypeError('Failed to fetch')
}

it('takes a write that succeeds without its data for a lost one', () => {
  expect(() => dataOf({ Data: null, isWrite: true })).toThrow(LostWrite)
  // This still throws, but a plain `Error`: nothing was written that could be lost.
  expect(() => dataOf({ Data: null, isWrite: false })).not.toThrow(LostWrite)
})

it.each<[string, string, () => { status?: number; body: unknown }]>([
  ['yes', 'a success', () => success(null)],
  ['no', 'a refusal', () => refused(400000, 400)],
  ['no', 'a refusal with HTTP 200', () => refused(400000, 200)],
  ['no', 'an error status, whatever comes with it', () => ({ status: 400, body: { Status: 1 } })],
  ['unknown', 'a host that fails', () => refused(500001, 500)],
  ['unknown', 'a host that fails with HTTP 200', () => refused(500001, 200)],
  ['unknown', "a gateway's page", () => ({ status: 403, body: '<html>' })],
  ['unknown', 'a lost response', lose],
])('reads "%s" from %s', async (expected, _, answer) => {
  fakeBackEnd({ '/News': answer })
  const question = sendRequest({ base: 'http://localhost', path: '/News', method: 'GET' })
  const heard = await askHost(question, { yes: () => 'yes', no: () => 'no', unknown: () => 'unknown' })
  expect(heard).toBe(expected)
})

// With HTTP 200 only the code tells: 500001 / 100,000 rounds down to 5, so it is no refusal.
// 500200 isn't among the unexplained codes and stays an `ApiFailure`.
it.each([
  ['a host that fails', () => refused(500000, 500), true],
  ['a host that fails with HTTP 200', () => refused(500001, 200), true],
  ['a host that says why it did nothing', () => refused(500200, 500), false],
  ['a refusal', () => refused(400000, 400), false],
])('doubts whether a payment was made after %s', async (_, answer, isInDoubt) => {
  fakeBackEnd({ '/Pay': answer })
  const payment = sendRequest({ base: 'http://localhost', path: '/Pay', method: 'POST', failsLate: true })
  const failure = await payment.catch((error: unknown) => error)
  expect(failure instanceof LostWrite).toBe(isInDoubt)
})

it('knows that nothing was sent offline', async ({ onTestFinished }) => {
  // `sendRequest` reads this before it sends, so the same network error is passed on as it is.
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  onTestFinished(() => network.mockRestore())
  fakeBackEnd({ '/Pay': lose })
  const payment = sendRequest({ base: 'http://localhost', path: '/Pay', method: 'POST' })
  await expect(payment).rejects.not.toBeInstanceOf(LostWrite)
})

it('holds requests until it may send them', async () => {
  const { sent } = fakeBackEnd({ '/News': () => success('news') })
  let release = () => {}
  holdRequests(new Promise<void>((resolve) => (release = resolve)))
  const answer = sendRequest({ base: 'http://localhost', path: '/News', method: 'GET' })
  // A full turn of the event loop, so that a request that isn't held would have gone out by now.
  await new Promise((resolve) => setTimeout(resolve))
  expect(sent).toEqual([])
  release()
  expect(dataOf(await answer)).toBe('news')
})

it.each([
  ['the same path', '/Favorite', '/Favorite', true],
  ['paths that name the value', '/Switch/Open', '/Switch/Close', 'switch'],
])('keeps the newer of two choices when the response to the older is lost: %s', async (_, first, second, resends) => {
  // Shared by both paths, so just the first request to arrive loses its response.
  let isLost = true
  const answer = () => {
    if (!isLost) return success(null)
    isLost = false
    return lose()
  }
  const { sent } = fakeBackEnd({ [first]: answer, [second]: answer })
  const set = (path: string, body: string) =>
    sendRequest({ base: 'http://localhost/hosts', path, method: 'PUT', body, resends })
  await Promise.all([set(first, 'older'), set(second, 'newer')])
  // Without the queue, the repeat of the older choice could arrive last and undo the newer.
  expect(sent.map(({ body }) => body)).toEqual(['older', 'older', 'newer'])
})

it.each([500, 200])(
  'sends a setting once more if the host fails with HTTP %s, but not if it refuses',
  async (status) => {
    // The first `set` uses up two answers, the failure and its repeat. The second gets the
    // refusal, which isn't repeated: three requests in all.
    const answers = [refused(500001, status), success(null), refused(400000, status)]
    const { sent } = fakeBackEnd({ '/Favorite': () => answers.shift() ?? success(null) })
    const set = () => sendRequest({ base: 'http://localhost', path: '/Favorite', method: 'PUT', resends: true })
    await set()
    expect(sent).toHaveLength(2)
    await expect(set()).rejects.toThrow()
    expect(sent).toHaveLength(3)
  },
)
