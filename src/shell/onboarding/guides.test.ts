/*
 * Checks when the home page tour and the introduction are due, with a fake clock and the `guide`
 * record in storage. That record maps each guide to the app version in which it was met.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useAppStore } from '@/backend/store/appStore'
import { checkGuidePage, checkIndexGuide, homePageGuide } from './guides'
import { agreeToTerms } from './terms'

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
})
afterEach(() => vi.useRealTimers())

// A tour met in 4.19.9 is due again, one met in 4.20.0 is not. A record that breaks off must not
// throw and leaves the tour due. The last row is one minute later, when the tour's period is over.
it.each([
  ['2026-10-31T23:59', '{"indexIntro":"4.20.2"}', true],
  ['2026-10-31T23:59', '{"homePageV45":"4.19.9"}', true],
  ['2026-10-31T23:59', '{"homePageV45":"4.20.0"}', false],
  ['2026-10-31T23:59', '{"homePageV45', true],
  ['2026-11-01T00:00', '{}', false],
])('on %s, with the record %s, the tour is due: %s', (now, record, isDue) => {
  vi.setSystemTime(now)
  localStorage.setItem('guide', record)
  expect(homePageGuide.pending()).toBe(isDue)
})

it('waits for the terms and the sign-in, and shows once', () => {
  vi.setSystemTime('2026-10-01')
  localStorage.setItem('guide', '{"indexIntro":"4.20.2"}')
  const store = useAppStore()
  expect(checkGuidePage()).toBe(false)
  store.loginPageOpen = true
  agreeToTerms()
  expect(checkGuidePage()).toBe(false)
  store.loginPageOpen = false
  expect(checkGuidePage()).toBe(true)

  homePageGuide.markSeen()
  store.guidePageVisible = false
  // The tour is added to the record, and the entry of the other guide has to survive.
  expect(localStorage.getItem('guide')).toBe(`{"indexIntro":"4.20.2","homePageV45":"${store.version}"}`)
  localStorage.removeItem('guide') // as if storage had been full
  // With the record gone, only what the app remembers while running can keep the tour from coming
  // back.
  expect(checkGuidePage()).toBe(false)
})

// `JSON.stringify` drops an undefined value, so the first row has no entry for the introduction.
// That and 2.9.9 are replaced by the current version, while 3.0.0 stays as it is.
it.each([
  [undefined, useAppStore().version],
  ['2.9.9', useAppStore().version],
  ['3.0.0', '3.0.0'],
])('an introduction met in version %s counts as met in %s', (before, after) => {
  localStorage.setItem('guide', JSON.stringify({ homePageV45: '4.20.0', indexIntro: before }))
  checkIndexGuide()
  expect(JSON.parse(localStorage.getItem('guide') ?? '')).toEqual({ homePageV45: '4.20.0', indexIntro: after })
})
