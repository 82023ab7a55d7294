/*
 * Checks that a business event reaches each registered service, and how names and labels are
 * prepared for the log.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { $firebaseLogEvent } from '@/base/analytics'
import { analytics } from '@/device/vendors/analytics'
import { addReportSink, reportAll } from './reports'

const logEvent = vi.spyOn(analytics, 'logEvent')

it('tells every service, also when one of them fails', async () => {
  const eventLog = vi.fn()
  // The failing sink is registered before the working one, so an error that stopped the round
  // would show.
  addReportSink(() => {
    throw new Error('not there')
  })
  addReportSink(eventLog)
  reportAll('receiveGift', { type: 'Bonus' })
  // `reportAll` calls the sinks in a later microtask, so nothing has been logged before this.
  await flushPromises()
  expect(logEvent).toHaveBeenLastCalledWith('receiveGift', { type: 'Bonus' })
  expect(eventLog).toHaveBeenCalledWith('receiveGift', { type: 'Bonus' })
})

it('logs actions under their category, with a label of at most 100 characters', async () => {
  await $firebaseLogEvent(3, 'x'.repeat(150))
  expect(logEvent).toHaveBeenLastCalledWith('notification', { info: 'x'.repeat(100) })
  // The plus sign and the space each become an underscore, and an empty label leaves out `info`.
  await $firebaseLogEvent('全盈+PAY 付款', '')
  expect(logEvent).toHaveBeenLastCalledWith('全盈_PAY_付款', {})
})
