import { expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from './fakeBackEnd'
import { ApiFailure, askHost, dataOf, holdRequests, LostWrite, requireSuccess, sendRequest, writeOnce } from './http'

const lost = new LostWrite('no answer')
const refusal = new ApiFailure(200, new Headers(), { Status: 0, Data: null, ErrorMessage: null })

function lose(): never {
  throw new TypeError('Failed to fetch')
}

it('takes a write that succeeds without its data for a lost one', () => {
  const answer = { status: 200, headers: new Headers(), data: { Status: 1, Data: null, ErrorMessage: null } }
  expect(() => dataOf({ ...answer, isWrite: true })).toThrow(LostWrite)
  expect(() => dataOf(answer)).not.toThrow(LostWrite)
})

it.each<[string, string, () => { status?: number; body: unknown }]>([
  ['yes', 'a success', () => success(null)],
  ['no', 'a refusal', () => refused(400000, 400)],
  ['no', 'a refusal with HTTP 200', () => refused(400000, 200)],
  ['unknown', 'a host that fails', () => refused(500001, 500)],
  ['unknown', 'a host that fails with HTTP 200', () => refused(500001, 200)],
  ['unknown', "a gateway's page", () => ({ status: 403, body: '<html>' })],
  ['unknown', 'a lost response', lose],
])('reads "%s" from %s', async (expected, _, answer) => {
  fakeBackEnd({ '/News': answer })
  const question = sendRequest({ base: 'http://localhost', path: '/News', method: 'GET' }).then(requireSuccess)
  const heard = await askHost(question, { yes: () => 'yes', no: () => 'no', unknown: () => 'unknown' })
  expect(heard).toBe(expected)
})

it('looks for the result of a lost write before sending it again, if nothing could be found at once', async () => {
  const write = vi.fn<() => Promise<string>>().mockRejectedValue(lost)
  const find = vi.fn<() => Promise<string | false>>().mockRejectedValue(lost)
  const post = writeOnce(write, find)
  await expect(post()).rejects.toBe(lost)
  await expect(post()).rejects.toBeInstanceOf(LostWrite) // still no failure
  find.mockResolvedValueOnce('found')
  expect(await post()).toBe('found')
  expect(write).toHaveBeenCalledOnce()

  // That one is settled, so the next is a new one.
  write.mockResolvedValue('written')
  expect(await post()).toBe('written')
  expect(find).toHaveBeenCalledTimes(3)
})

it('sends a write again that was not carried out', async () => {
  const write = vi.fn<() => Promise<string>>().mockRejectedValueOnce(lost).mockResolvedValue('written')
  const post = writeOnce(write, () => Promise.resolve(false))
  await expect(post()).rejects.toThrow('not carried out')
  expect(await post()).toBe('written')
})

it('finds a write that a slow host carries out only after the first look', async () => {
  const write = vi.fn<() => Promise<string>>().mockRejectedValue(lost)
  const find = vi.fn<() => Promise<string | false>>().mockResolvedValueOnce(false).mockResolvedValue('found')
  const post = writeOnce(write, find)
  await expect(post()).rejects.toThrow('not carried out')
  expect(await post()).toBe('found')
  expect(write).toHaveBeenCalledOnce()
})

it('takes a write with other values for another one', async () => {
  const write = vi.fn<(password: string) => Promise<string>>().mockRejectedValueOnce(lost)
  const find = vi.fn<() => Promise<string | false>>().mockRejectedValueOnce(lost).mockResolvedValue('found')
  const save = writeOnce(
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
  const post = writeOnce(write, () => Promise.reject<false>(refusal))
  await expect(post()).rejects.toBe(lost)
  expect(await post()).toBe('written')
})

it.each([
  ['with HTTP 500', 500],
  ['with HTTP 200', 200],
])('sends no lost write again while the look for its result fails %s', async (_, status) => {
  const envelope = { Status: 0, Data: null, ErrorMessage: { Code: 500001, Description: '' } }
  const failure = new ApiFailure(status, new Headers(), envelope)
  const write = vi.fn<() => Promise<string>>().mockRejectedValue(lost)
  const post = writeOnce(write, () => Promise.reject<false>(failure))
  await expect(post()).rejects.toBe(lost)
  await expect(post()).rejects.toBeInstanceOf(LostWrite)
  expect(write).toHaveBeenCalledOnce()
})

it('looks for nothing after a refusal', async () => {
  const find = vi.fn<() => Promise<false>>()
  await expect(writeOnce(() => Promise.reject<string>(refusal), find)()).rejects.toBe(refusal)
  expect(find).not.toHaveBeenCalled()
})

it('holds requests until it may send them', async () => {
  const { sent } = fakeBackEnd({ '/News': () => success('news') })
  let release = () => {}
  holdRequests(new Promise<void>((resolve) => (release = resolve)))
  const answer = sendRequest({ base: 'http://localhost', path: '/News', method: 'GET' })
  await new Promise((resolve) => setTimeout(resolve))
  expect(sent).toEqual([])
  release()
  expect(dataOf(await answer)).toBe('news')
})
