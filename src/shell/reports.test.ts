import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { $firebaseLogEvent } from '@/base/analytics'
import { analytics } from '@/device/vendors/analytics'
import { addReportSink, reportAll } from './reports'
import {
  getEcWebPageType,
  getEntryPointFromReaction,
  normalizeLoginMethod,
  reportEcWebEvent,
} from '@/navigation/browser/storefrontReports'

const logEvent = vi.spyOn(analytics, 'logEvent')

it('tells every service, also when one of them fails', async () => {
  const eventLog = vi.fn()
  addReportSink(() => {
    throw new Error('not there')
  })
  addReportSink(eventLog)
  reportAll('receiveGift', { type: 'Bonus' })
  await flushPromises()
  expect(logEvent).toHaveBeenLastCalledWith('receiveGift', { type: 'Bonus' })
  expect(eventLog).toHaveBeenCalledWith('receiveGift', { type: 'Bonus' })
})

it('logs actions under their category, with a label of at most 100 characters', async () => {
  await $firebaseLogEvent(3, 'x'.repeat(150))
  expect(logEvent).toHaveBeenLastCalledWith('notification', { info: 'x'.repeat(100) })
  await $firebaseLogEvent('全盈+PAY 付款', '')
  expect(logEvent).toHaveBeenLastCalledWith('全盈_PAY_付款', {})
})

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
  await reportEcWebEvent('ecweb_close', { close_type: 'exit', duration_sec: 0, entry_detail: '', handoff_id: null })
  expect(logEvent).toHaveBeenLastCalledWith('ecweb_close', { close_type: 'exit', duration_sec: 0 })
})
