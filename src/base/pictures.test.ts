/*
 * Covers the file name taken from an address, the wait for pictures and the size in megabytes,
 * with a stubbed `fetch` and fake timers in place of network and clock.
 */
import { expect, it, vi } from 'vitest'
import { $imageLoading, $uriToblob, getImageSize } from './pictures'

it.each([
  ['https://files.test/a/photo.jpg?x=1/2', 'photo.jpg'],
  ['/photo.jpg', 'photo.jpg'],
])('%s becomes the file %s', async (address, name) => {
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('content', { headers: { 'content-type': 'image/jpeg' } })))
  const file = await $uriToblob(address)
  expect([file.name, file.type, file.size]).toEqual([name, 'image/jpeg', 7])
})

it('pictures that neither come nor fail are waited for ten seconds', async () => {
  vi.useFakeTimers()
  // `$imageLoading` skips pictures that are already complete, so each one gets its own false
  // `complete`; otherwise it might have nothing to wait for.
  const [coming, failing, hanging] = Array.from({ length: 3 }, () =>
    Object.defineProperty(new Image(), 'complete', { value: false }),
  )
  const done = vi.fn()
  void $imageLoading([coming, failing, null]).then(done)
  coming?.dispatchEvent(new Event('load'))
  failing?.dispatchEvent(new Event('error'))
  await vi.advanceTimersByTimeAsync(0)
  expect(done).toHaveBeenCalledTimes(1)
  void $imageLoading([hanging]).then(done)
  await vi.advanceTimersByTimeAsync(9_999)
  expect(done).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(done).toHaveBeenCalledTimes(2)
})

it("a picture's size is in megabytes, with two decimals", () => {
  // 1,572,000 / 1,048,576 is about 1.4992, which rounds to 150 hundredths.
  expect(getImageSize(new Blob(['x'.repeat(1_572_000)]))).toBe(1.5)
})
