/*
 * Checks that a failed picture shows the placeholder until one of the two triggers in
 * `retryPicture` asks for the source again.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { reconnections } from '../status/retryOnReconnect'
import { missingPicture } from './missingPicture'
import PlainPicture from './PlainPicture.vue'

/**
 * Plays the browser's part: passes a visibility to the callback of the observer created last.
 */
let look: (isIntersecting: boolean) => void
vi.stubGlobal(
  'IntersectionObserver',
  class {
    constructor(tell: (entries: { isIntersecting: boolean }[]) => void) {
      look = (isIntersecting) => tell([{ isIntersecting }])
    }
    observe = vi.fn()
    disconnect = vi.fn()
  },
)

it.each([
  ['the network returns', () => reconnections.value++],
  ['it comes back into view', () => [true, false, true].forEach((isSeen) => look(isSeen))],
])('tries again when %s', async (_, happen) => {
  const picture = mount(PlainPicture, { props: { src: 'a.png' } })
  await picture.trigger('error')
  expect(picture.attributes('src')).toBe(missingPicture)
  // The first report of being in view must not retry, since the picture hasn't been away yet.
  look(true)
  await nextTick()
  expect(picture.attributes('src')).toBe(missingPicture)
  happen()
  await nextTick()
  expect(picture.attributes('src')).toBe('a.png')
})
