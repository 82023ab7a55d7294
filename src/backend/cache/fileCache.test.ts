/*
 * Checks the file cache against a mocked device storage, with the real index in localStorage. The
 * device mock finds nothing unless told otherwise, and a download answers with its target path, so
 * the returned copy reveals the name that the cache chose. Index changes are gathered for two
 * seconds before they are written, so the tests move fake time forward before they read the index.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { deviceFiles } from '@/device/storage/files'
import { cacheFile, clearExpireCache, clearLocalCache } from './fileCache'

vi.mock('@/device/storage/files', () => ({ deviceFiles: { find: vi.fn(), download: vi.fn(), remove: vi.fn() } }))
const { find, download, remove } = vi.mocked(deviceFiles)

const day = 86_400_000
const readIndex = () => localStorage.getItem('fileCacheMap')
const saved = () => vi.advanceTimersByTimeAsync(2000)

vi.useFakeTimers()
beforeEach(async () => {
  // Writes out what the previous test left pending, because its timer would otherwise put old
  // entries into the index after it is cleared.
  await saved()
  localStorage.clear()
  find.mockReset().mockResolvedValue(undefined)
  download.mockReset().mockImplementation((_, path) => Promise.resolve(`local:${path}`))
  remove.mockReset().mockResolvedValue(undefined)
})

// A dot in a folder name or before an encoded slash makes no extension, so those files get webp.
// In the last address the query is cut off first, which leaves JPG and not exe.
it.each([
  ['https://files.test/a/b.png?v=1', /^local:Library\/Cache\/image\/vote\/[\da-f]{64}\.png$/],
  ['https://files.test/v1.2/photo', /\/[\da-f]{64}\.webp$/],
  ['https://files.test/a.b%2F..%2Fc', /\/[\da-f]{64}\.webp$/],
  ['a/c.JPG?x=/../d.exe', /\/[\da-f]{64}\.JPG$/],
])('%s gets a name that nothing in it can lead elsewhere', async (address, name) => {
  const copy = await cacheFile(address, { subFolder: '/image/vote' })
  expect(copy).toMatch(name)
  expect(await cacheFile(`${address.replace(/\?.*/, '')}?other`, { subFolder: '/image/vote' })).toBe(copy)
})

it('files of other hosts have copies of their own, and what the phone already has needs none', async () => {
  const [one, other] = [await cacheFile('https://files.test/a.png'), await cacheFile('https://other.test/a.png')]
  expect(one).not.toBe(other)
  download.mockClear()
  expect(await cacheFile('blob:https://app.test/1')).toBe('blob:https://app.test/1')
  expect(download).not.toHaveBeenCalled()
})

it('a copy is used without a download, and a failed download gives the fallback and leaves no trace', async () => {
  find.mockResolvedValueOnce('local:copy')
  expect(await cacheFile('https://files.test/a.png')).toBe('local:copy')
  expect(download).not.toHaveBeenCalled()
  await saved()
  // The successful use above is already in the index, so an equal index afterwards shows that
  // neither failed download added an entry.
  const before = readIndex()
  download.mockRejectedValue(new Error('offline'))
  expect(await cacheFile('https://files.test/b.png', { fallback: 'instead.png' })).toBe('instead.png')
  expect(await cacheFile('https://files.test/b.png')).toBeUndefined()
  await saved()
  expect(readIndex()).toBe(before)
})

it('the index is written once after a burst, beside what another tab has written', async () => {
  for (let use = 0; use < 10; use++) {
    await cacheFile('https://files.test/a.png')
    await vi.advanceTimersByTimeAsync(100)
  }
  // Written while this tab's changes are still pending. The save must read the index afresh and
  // lay its changes over it, or this entry would be lost.
  localStorage.setItem('fileCacheMap', '{"other.png":{"lastAccessTime":1,"expiryTime":"infinite"}}')
  // The last use was 100 ms ago, so this reaches 1900 ms, just short of the save; the next 100 ms
  // trigger it. Hence the access time of exactly 2000 ms ago.
  await vi.advanceTimersByTimeAsync(1800)
  expect(readIndex()).not.toContain(day * 7)
  await vi.advanceTimersByTimeAsync(100)
  expect(Object.values(JSON.parse(readIndex() ?? '') as object)).toEqual([
    { lastAccessTime: 1, expiryTime: 'infinite' },
    { lastAccessTime: Date.now() - 2000, expiryTime: day * 7 },
  ])
})

// Expiry takes the file unused for 8 of 7 days and the one for 31 of 30. Clearing features goes by
// folder depth instead: it takes even the file kept without limit, but spares the one directly in
// /image.
it.each([
  ['unused for longer than they may', clearExpireCache, ['/image/vote/old', '/image/plain']],
  ['of single features', clearLocalCache, ['/image/vote/new', '/image/vote/old', '/image/memberCard/kept']],
])('files %s are removed, and forgotten once they are gone', async (_, clear, removed) => {
  const used = (days: number, subFolder: string, expiryTime: number | 'infinite' = 7 * day) => ({
    lastAccessTime: Date.now() - days * day,
    subFolder,
    expiryTime,
  })
  const index = {
    new: used(6, '/image/vote'),
    old: used(8, '/image/vote'),
    kept: used(800, '/image/memberCard', 'infinite'),
    plain: used(31, '/image', 30 * day),
  }
  localStorage.setItem('fileCacheMap', JSON.stringify(index))
  // Hits the first removal, whose file must stay in the index for another try while the others are
  // forgotten.
  remove.mockRejectedValueOnce(new Error('busy'))
  await clear()
  await saved()
  expect(remove.mock.calls.map(([path]) => path.replace('Library/Cache', ''))).toEqual(removed)
  const [busy, ...gone] = removed.map((path) => path.replace(/.*\//, ''))
  const left = Object.keys(JSON.parse(readIndex() ?? '') as object)
  expect(left).toContain(busy)
  expect(left).toEqual(Object.keys(index).filter((name) => !gone.includes(name)))
})
