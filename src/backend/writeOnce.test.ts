/*
 * Plays through what can become of a write: answered, refused, failed or lost, with a look for its
 * result that finds it, finds nothing or fails itself. Mocks stand for the host, and the number of
 * their calls shows whether something was sent twice. A call of `post` or `save` depends on how
 * the earlier one ended, since a write in doubt is remembered by its subject or values, so the
 * order of the calls within a test matters.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ApiFailure, LostWrite } from './http'
import { storeMembership } from './session/membership'
import { notStored, unlessDone, writeOnce } from './writeOnce'

/**
 * Has no cause, so it doesn't count as still under way: if nothing is found, the error says "not
 * carried out".
 */
const lost = new LostWrite('no answer')
/**
 * An answer of the host that says no, which settles the write, unlike a lost one.
 */
const refusal = new ApiFailure(200, new Headers(), { Status: 0, Data: null, ErrorMessage: null })

const comment = () => 'comment 1'

// Many tests share the subject "comment 1". One left in doubt would make the next test look for it
// before writing.
beforeEach(() => localStorage.clear())

it('looks for the result of a lost write before sending it again, if nothing could be found at once', async () => {
  const write = vi.fn<() => Promise<string>>().mockRejectedValue(lost)
  const find = vi.fn<() => Promise<string | false>>().mockRejectedValue(lost)
  const post = writeOnce(comment, write, find)
  await expect(post()).rejects.toBe(lost)
  // The subject is in doubt now, so only `find` runs. Its failure becomes a new `LostWrite`, and
  // nothing is sent.
  await expect(post()).rejects.toBeInstanceOf(LostWrite) // still no failure
  find.mockResolvedValueOnce('found')
  expect(await post()).toBe('found')
  expect(write).toHaveBeenCalledOnce()

  // That one is settled, so the next is a new one.
  write.mockResolvedValue('written')
  expect(await post()).toBe('written')
  // One look followed the lost write, and one came before each of the next two calls. The fourth
  // call had nothing in doubt and wrote at once.
  expect(find).toHaveBeenCalledTimes(3)
})

it('sends a write again that was not carried out', async () => {
  const write = vi.fn<() => Promise<string>>().mockRejectedValueOnce(lost).mockResolvedValue('written')
  const post = writeOnce(comment, write, () => Promise.resolve(false))
  // Finding nothing rejects, but leaves the subject in doubt. The second call therefore looks once
  // more, finds nothing again, and only then writes.
  await expect(post()).rejects.toThrow('not carried out')
  expect(await post()).toBe('written')
})

it('finds a write that a slow host carries out only after the first look', async () => {
  const write = vi.fn<() => Promise<string>>().mockRejectedValue(lost)
  const find = vi.fn<() => Promise<string | false>>().mockResolvedValueOnce(false).mockResolvedValue('found')
  const post = writeOnce(comment, write, find)
  await expect(post()).rejects.toThrow('not carried out')
  expect(await post()).toBe('found')
  expect(write).toHaveBeenCalledOnce()
})

it.each([
  ['does not answer in time', new DOMException('Timed out', 'TimeoutError')],
  ['is given up by the gateway', new ApiFailure(504, new Headers(), refusal.data)],
])('calls it no failure that nothing is found yet if the host %s', async (_, cause) => {
  // The cause shows that the host may still be at work, so finding nothing proves little, and this
  // same error is passed on.
  const late = new LostWrite('no answer', { cause })
  const write = vi.fn<() => Promise<string>>().mockRejectedValue(late)
  await expect(writeOnce(comment, write, () => Promise.resolve(false))()).rejects.toBe(late)
})

it('looks for what a failing host may have carried out, and otherwise passes on what the host says', async () => {
  const failure = new ApiFailure(500, new Headers(), { Status: 0, Data: null, ErrorMessage: null })
  const write = vi.fn<() => Promise<string>>().mockRejectedValue(failure)
  const find = vi.fn<() => Promise<string | false>>().mockResolvedValueOnce('found')
  const post = writeOnce(comment, write, find)
  expect(await post()).toBe('found')
  find.mockResolvedValueOnce(false)
  // Nothing is found, so the caller gets the host's own error instead of a `LostWrite`. The write
  // stays in doubt all the same.
  await expect(post()).rejects.toBe(failure)
  find.mockRejectedValue(failure)
  // This call fails in the look that precedes sending, which is why three calls make only two
  // writes.
  await expect(post()).rejects.toBeInstanceOf(LostWrite)
  expect(write).toHaveBeenCalledTimes(2)
})

it('takes a write with other values for another one', async () => {
  const write = vi.fn<(password: string) => Promise<string>>().mockRejectedValueOnce(lost)
  const find = vi.fn<() => Promise<string | false>>().mockRejectedValueOnce(lost).mockResolvedValue('found')
  // The password itself is the subject here, so "second" is sent although "first" is still in
  // doubt. The rejection queued above is used up before this implementation takes over.
  const save = writeOnce(
    (password) => password,
    write.mockImplementation((password) => Promise.resolve(`saved ${password}`)),
    find,
  )
  await expect(save('first')).rejects.toBe(lost)
  expect(await save('second')).toBe('saved second')
  expect(await save('first')).toBe('found')
  expect(write).toHaveBeenCalledTimes(2)
})

it('sends a write again if the host refuses to show its result', async () => {
  const write = vi.fn<() => Promise<string>>().mockRejectedValueOnce(lost).mockResolvedValue('written')
  // A refused look right after the loss still reports the loss. Before the next call it counts as
  // "not found", or the write would be blocked for good.
  const post = writeOnce(comment, write, () => Promise.reject<false>(refusal))
  await expect(post()).rejects.toBe(lost)
  expect(await post()).toBe('written')
})

it.each([
  ['with HTTP 500', 500],
  ['with HTTP 200', 200],
])('sends no lost write again while the look for its result fails %s', async (_, status) => {
  // With this error code even HTTP 200 leaves the question open, unlike the plain refusal above,
  // so the second call must not write.
  const envelope = { Status: 0, Data: null, ErrorMessage: { Code: 500001, Description: '' } }
  const failure = new ApiFailure(status, new Headers(), envelope)
  const write = vi.fn<() => Promise<string>>().mockRejectedValue(lost)
  const post = writeOnce(comment, write, () => Promise.reject<false>(failure))
  await expect(post()).rejects.toBe(lost)
  await expect(post()).rejects.toBeInstanceOf(LostWrite)
  expect(write).toHaveBeenCalledOnce()
})

it('looks for nothing after a refusal', async () => {
  const find = vi.fn<() => Promise<false>>()
  // A refusal is a clear answer: the write is settled, and the same error is passed on.
  await expect(writeOnce(comment, () => Promise.reject<string>(refusal), find)()).rejects.toBe(refusal)
  expect(find).not.toHaveBeenCalled()
})

it.each([
  ['has succeeded', () => Promise.resolve('written')],
  ['was refused', () => Promise.reject(refusal)],
  ['was lost and found', () => Promise.reject(lost)],
])('looks for nothing before the next write once one %s', async (_, outcome) => {
  const write = vi.fn<() => Promise<string>>().mockImplementationOnce(outcome).mockResolvedValue('next')
  const post = writeOnce(comment, write, () => Promise.resolve('found'))
  // The refused case rejects here, which doesn't matter. If any outcome left the write in doubt,
  // the next call would return "found" instead of "next".
  await post().catch(() => undefined)
  expect(await post()).toBe('next')
})

it('looks for what the app was sending when it ended', async () => {
  // Never settles, like a request cut off by the end of the app. The subject is noted before the
  // write starts, so it is already there.
  const missing = () => new Promise<string>(() => {})
  void writeOnce(comment, missing, missing)()

  // The fresh import has none of the old module's memory, as after a restart.
  vi.resetModules()
  const restarted = await import('./writeOnce')
  const write = vi.fn<() => Promise<string>>().mockResolvedValue('written')
  const post = restarted.writeOnce(comment, write, () => Promise.resolve('found'))
  expect(await post()).toBe('found')
  expect(write).not.toHaveBeenCalled()
  expect(await post()).toBe('written')
})

it('stores no secret, and yet looks for it before the page sends it again', async () => {
  const write = vi.fn<(password: string) => Promise<string>>().mockRejectedValue(lost)
  const find = vi.fn<() => Promise<string | false>>().mockRejectedValueOnce(lost).mockResolvedValue('found')
  // The values are remembered inside this one function, so the second attempt must go through the
  // same `save`.
  const save = writeOnce(notStored, write, find)
  await expect(save('secret')).rejects.toBe(lost)
  expect(localStorage.length).toBe(0)
  expect(await save('secret')).toBe('found')
  expect(write).toHaveBeenCalledOnce()
})

it('takes nothing for used up because another member has sent it', async () => {
  const signIn = (id: string) =>
    storeMembership({ loginType: 3, AccessToken: `.${btoa(JSON.stringify({ ServiceAccountAId: id }))}.` })
  const used = new ApiFailure(200, new Headers(), { ...refusal.data, ErrorMessage: { Code: 411005, Description: '' } })
  const exchange = vi.fn<() => Promise<string>>().mockRejectedValue(lost)
  // With a code in place of `find`, looking means sending again, so the first `receive` calls
  // `exchange` twice.
  const receive = writeOnce(() => 'gift 1', exchange, 411005)
  signIn('1')
  await expect(receive()).rejects.toBe(lost)

  exchange.mockRejectedValue(used)
  signIn('2')
  // Member 2 has nothing in doubt, so the refusal is a real one. For member 1 the same code means
  // that the first exchange worked.
  await expect(receive()).rejects.toBe(used)
  signIn('1')
  expect(await receive()).toBeUndefined()
})

it('takes a refusal for success only if it is done already, and a failure of the host for none if nobody knows', async () => {
  const failure = new ApiFailure(500, new Headers(), refusal.data)
  const isDone = vi.fn<() => Promise<boolean>>().mockResolvedValue(true)
  await expect(unlessDone(Promise.reject(refusal), isDone)).resolves.toBeUndefined()
  await expect(unlessDone(Promise.reject(failure), isDone)).resolves.toBeUndefined()
  // The loss didn't come from the host, so it is passed on without asking `isDone`.
  await expect(unlessDone(Promise.reject(lost), isDone)).rejects.toBe(lost)
  isDone.mockRejectedValueOnce(lost)
  await expect(unlessDone(Promise.reject(failure), isDone)).rejects.toBeInstanceOf(LostWrite)
  // A refusal stays a refusal, whether `isDone` says no or can't tell.
  isDone.mockResolvedValueOnce(false).mockRejectedValueOnce(lost)
  await expect(unlessDone(Promise.reject(refusal), isDone)).rejects.toBe(refusal)
  await expect(unlessDone(Promise.reject(refusal), isDone)).rejects.toBe(refusal)
})
