/*
 * Checks that two calls of `useBrightScreen` in one page share one raise and one restore. The
 * mocks keep the device's brightness in `level`, and `leaveAppAndReturn` resets it to 0.4 before
 * it runs the handlers that a visible code has registered.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { nextTick, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { useBrightScreen } from './useBrightScreen'

let level = 0.4
vi.mock('@/device/brightness', () => ({
  getBrightness: () => Promise.resolve(level),
  setBrightness: (value: number) => Promise.resolve((level = value)),
}))
const resumeHandlers = new Set<() => void>()
vi.mock('@/device/lifeCycle', () => ({
  onResume(handler: () => void) {
    resumeHandlers.add(handler)
    return () => resumeHandlers.delete(handler)
  },
}))

function leaveAppAndReturn() {
  level = 0.4
  for (const handler of resumeHandlers) handler()
}

it('is bright while any code shows, and then as before', async () => {
  const sheet = ref(false)
  const page = mount({
    setup() {
      useBrightScreen(() => true)
      useBrightScreen(() => sheet.value)
    },
    template: '<div class="page page-current"><p /></div>',
  })
  await flushPromises()
  expect(level).toBe(1)

  sheet.value = true
  await flushPromises()
  sheet.value = false
  await nextTick()
  expect(level).toBe(1)

  leaveAppAndReturn()
  expect(level).toBe(1)

  await page.trigger('page:beforeout')
  expect(level).toBe(0.4)
  // With the page left, the watcher's cleanup has removed its return handlers, so the level stays
  // at 0.4; a leftover one would set 1.
  leaveAppAndReturn()
  expect(level).toBe(0.4)
  await page.trigger('page:afterin')
  await flushPromises()
  expect(level).toBe(1)
  page.unmount()
  expect(level).toBe(0.4)
})
