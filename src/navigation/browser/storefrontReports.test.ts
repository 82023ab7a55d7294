/*
 * Checks how storefront addresses, reactions and login methods turn into report values, and what
 * finally reaches the analytics library. The spy sits on the library's own logEvent, so the last
 * test runs through the helpers in between as well.
 */
import { expect, it, vi } from 'vitest'
import { analytics } from '@/device/vendors/analytics'
import {
  getEcWebPageType,
  getEntryPointFromReaction,
  normalizeLoginMethod,
  reportEcWebEvent,
} from './storefrontReports'

const logEvent = vi.spyOn(analytics, 'logEvent')

it.each([
  ['', 'home'],
  ['category/-1/123', 'service_intro'],
  ['category/-1/123/purchase?step=0', 'purchase'],
  ['category/5', 'service_list'],
  ['member/order/9', 'order'],
  ['about', 'other'],
])('knows the storefront page %o', (path, type) => expect(getEcWebPageType(`https://shop.tw/${path}`)).toBe(type))

it('names the way into the storefront, and only what is known of it', async () => {
  expect(getEntryPointFromReaction({ GoogleAnalytics: { Event: 'home card', Value: '' } })).toEqual({
    entryPoint: 'home_card',
  })
  expect([normalizeLoginMethod('phone'), normalizeLoginMethod('facebook')]).toEqual(['phone', null])
  // The zero has to survive: only empty strings, null and undefined are dropped from the
  // parameters.
  await reportEcWebEvent('ecweb_close', { close_type: 'exit', duration_sec: 0, entry_detail: '', handoff_id: null })
  expect(logEvent).toHaveBeenLastCalledWith('ecweb_close', { close_type: 'exit', duration_sec: 0 })
})
