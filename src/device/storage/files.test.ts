/*
 * Tests the browser's side of `deviceFiles`, with `fetch` and IndexedDB replaced. Successful
 * downloads become blob URLs, which the module remembers by path. The cases cover sharing one
 * request, normalizing addresses, rejecting error pages before anything is cached, and falling
 * back to the source address when a file can't be read.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { accessIndexedDb } from './indexedDb'
import { deviceFiles } from './files'

// Stored reads give undefined, so `find` can only succeed through the addresses that the module
// remembers.
vi.mock('./indexedDb', () => ({ accessIndexedDb: vi.fn(() => Promise.resolve()) }))

const answers = vi.fn<typeof fetch>()
let path = 0

beforeEach(() => {
  // The module's maps last for the whole test file, so a fresh path keeps one test's addresses out
  // of the next.
  path++
  // Builds a new response for each call, because a body can be read only once.
  answers.mockReset().mockImplementation(() => Promise.resolve(new Response('content')))
  vi.stubGlobal('fetch', answers)
})
const download = (address: string) => deviceFiles.download(address, `folder/${path}`)

it('a file that several ask for at once is downloaded once, and found under the same address from then on', async () => {
  const [first, second] = await Promise.all([download('/a.png'), download('/a.png')])
  expect(first).toMatch(/^blob:/)
  expect([second, await deviceFiles.find(`folder/${path}`)]).toEqual([first, first])
  expect(answers).toHaveBeenCalledTimes(1)
  await deviceFiles.remove(`folder/${path}`)
  expect(await deviceFiles.find(`folder/${path}`)).toBeUndefined()
})

it.each([
  ['http://files.test/a b.png', 'https://files.test/a%20b.png'],
  ['https://files.test/a%20b.png?c=%2F', 'https://files.test/a%20b.png?c=%2F'],
  [`${location.origin}/a.png`, `${location.origin}/a.png`],
])('%s is read from %s', async (address, source) => {
  // The first case shows both changes: a foreign origin moves from http to https, and the space
  // becomes `%20`. The app's own origin keeps its protocol.
  await download(address)
  expect(answers.mock.lastCall?.[0]).toBe(source)
})

it.each(['javascript:alert(1)', 'file:///etc/passwd', 'http://'])('%s is no address of a file', async (address) => {
  await expect(download(address)).rejects.toThrow()
  expect(answers).not.toHaveBeenCalled()
})

it.each([
  ['an error status', new Response('Not found', { status: 404 })],
  ['an HTML answer', new Response('Bad gateway', { headers: { 'Content-Type': 'text/html; charset=utf-8' } })],
  ['HTML under another type', new Response('\n<!DOCTYPE html><h1>502</h1>')],
  ['a JSON error', new Response('{"Status":0}')],
  ['an empty answer', new Response('')],
])('%s is not kept as a picture, and the next call tries again', async (_, answer) => {
  vi.mocked(accessIndexedDb).mockClear()
  // Applies to one call only; the retry below gets the default answer and succeeds, so the failed
  // download was not left in the map of running ones.
  answers.mockResolvedValueOnce(answer)
  await expect(download('/a.png')).rejects.toThrow()
  expect(accessIndexedDb).not.toHaveBeenCalled()
  await expect(download('/a.png')).resolves.toMatch(/^blob:/)
})

it('what can be shown but not read is shown from its own address', async () => {
  answers.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  // The second answer is for the `no-cors` attempt. A constructed response can't be opaque, so its
  // type is overridden.
  answers.mockResolvedValueOnce(Object.defineProperty(new Response(), 'type', { value: 'opaque' }))
  expect(await download('https://files.test/a.png')).toBe('https://files.test/a.png')
})

// These come close to the error page patterns: `<svg` is exempt from the tag rule, and the RTF
// brace isn't followed by a quote as in JSON.
it.each(['<svg xmlns="http://www.w3.org/2000/svg"/>', ':root { --a: 1 }', '{\\rtf1'])('%s is kept', async (content) => {
  answers.mockResolvedValueOnce(new Response(content))
  await expect(download('/a')).resolves.toMatch(/^blob:/)
})
