/*
 * Mounts the picture component with a faked file cache and a faked `IntersectionObserver`, so that
 * each test decides when the picture comes near and what the cache answers. A test mounts, lets
 * pending promises settle, calls `comeNear`, settles again and then reads the `src` attribute.
 * Answers are queued per call on the `cacheFile` mock, so their order must match the order in
 * which the component asks.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { cacheFile, removeCachedFile } from '@/backend/cache/fileCache'
import { reconnections } from '@/ui/status/retryOnReconnect'
import CachedPicture from './CachedPicture.vue'

vi.mock('@/backend/cache/fileCache', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  cacheFile: vi.fn(),
  removeCachedFile: vi.fn(),
}))
const copies = vi.mocked(cacheFile)

/**
 * Reports the element as visible to the observer constructed last: each construction replaces this
 * function, so it can only be called after a mount has created one.
 */
let comeNear: () => void
vi.stubGlobal(
  'IntersectionObserver',
  class {
    constructor(tell: (entries: { isIntersecting: boolean }[]) => void) {
      comeNear = () => tell([{ isIntersecting: true }])
    }
    observe = vi.fn()
    disconnect = vi.fn()
  },
)

it('shows the copy of the newest picture, once it is near', async () => {
  // Holds back the answer for a.png until after b.png has been shown, to prove that a late answer
  // for an old `src` doesn't overwrite the newer picture.
  let answerLate: (copy: string) => void = () => {}
  copies.mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))
  copies.mockResolvedValueOnce('copy of b.png')
  const picture = mount(CachedPicture, { props: { src: 'a.png', subFolder: 'vote', fallback: 'instead.png' } })
  // Settling before `comeNear` shows that mounting alone asks the cache for nothing.
  await flushPromises()
  expect(copies).not.toHaveBeenCalled()
  comeNear()
  await picture.setProps({ src: 'b.png' })
  // Repeated after the change of `src`, as the component may be watching through a new observer by
  // then.
  comeNear()
  await flushPromises()
  answerLate('copy of a.png')
  await flushPromises()
  expect(picture.attributes('src')).toBe('copy of b.png')
  expect(copies).toHaveBeenLastCalledWith('b.png', expect.objectContaining({ subFolder: '/image/vote' }))
})

it.each([
  ['instead.png', 'instead.png'],
  [undefined, '/static/img/lazyLoad/cantdisplay-image@3x.png'],
])('drops a copy that fails to load, and tries the fallback %s once', async (fallback, expected) => {
  // The mock's calls would otherwise carry over from the previous row and break the exact count at
  // the end.
  vi.mocked(removeCachedFile).mockClear()
  copies.mockResolvedValueOnce('copy of a.png')
  const picture = mount(CachedPicture, { props: { src: 'a.png', subFolder: 'vote', fallback } })
  await flushPromises()
  comeNear()
  await flushPromises()
  await picture.trigger('error')
  expect(picture.attributes('src')).toBe(expected)
  // The fallback fails as well. The picture then ends at an inline `data:` image, and the cached
  // copy isn't removed a second time.
  await picture.trigger('error')
  expect(picture.attributes('src')).toMatch(/^data:/)
  expect(removeCachedFile).toHaveBeenCalledExactlyOnceWith('a.png', '/image/vote')
})

it('tries again when the network returns', async () => {
  // The first request yields no copy, so the fallback shows; the second one, after the
  // reconnection, succeeds.
  copies.mockResolvedValueOnce(undefined).mockResolvedValueOnce('copy of a.png')
  const picture = mount(CachedPicture, { props: { src: 'a.png', fallback: 'instead.png' } })
  await flushPromises()
  comeNear()
  await flushPromises()
  expect(picture.attributes('src')).toBe('instead.png')
  // Raising the shared counter is how a returning network is announced to whoever watches it.
  reconnections.value++
  await flushPromises()
  comeNear()
  await flushPromises()
  expect(picture.attributes('src')).toBe('copy of a.png')
})
