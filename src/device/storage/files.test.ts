import { beforeEach, expect, it, vi } from 'vitest'
import { accessIndexedDb } from './indexedDb'
import { deviceFiles } from './files'

vi.mock('./indexedDb', () => ({ accessIndexedDb: vi.fn(() => Promise.resolve()) }))

const answers = vi.fn<typeof fetch>()
let path = 0

beforeEach(() => {
  path++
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
  await download(address)
  expect(answers.mock.lastCall?.[0]).toBe(source)
})

it.each(['javascript:alert(1)', 'file:///etc/passwd', 'http://'])('%s is no address of a file', async (address) => {
  await expect(download(address)).rejects.toThrow()
  expect(answers).not.toHaveBeenCalled()
})

it('an error page is not kept as a picture, and the next call tries again', async () => {
  vi.mocked(accessIndexedDb).mockClear()
  answers.mockResolvedValueOnce(new Response('Not found', { status: 404 }))
  await expect(download('/a.png')).rejects.toThrow()
  expect(accessIndexedDb).not.toHaveBeenCalled()
  await expect(download('/a.png')).resolves.toMatch(/^blob:/)
})

it('what can be shown but not read is shown from its own address', async () => {
  answers.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  answers.mockResolvedValueOnce(Object.defineProperty(new Response(), 'type', { value: 'opaque' }))
  expect(await download('https://files.test/a.png')).toBe('https://files.test/a.png')
})
