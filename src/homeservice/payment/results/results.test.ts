/*
 * Tests the tip that follows a payment and the polling for a parcel's tracking number. The tip's
 * table feeds successTip plain facts. For the polling, both endpoints are mocked and the clock is
 * fake, so each test sets the answers, opens the composable and moves time forward. The times
 * follow from the code: requests at 0, 1, 2 and 3 seconds, then a refund check, then a countdown
 * from 20 with further requests, then a second refund check.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { shallowRef } from 'vue'
import { isBeingBooked, keepPaid, noteSent } from '@/backend/cache/sent'
import { orderGetKTJOrderContactSummaryUserView } from '@/backend/endpoints/logistics'
import { orderGetIntegrationOrderWriteoff } from '@/backend/endpoints/orders'
import { refusalWith, responseWith } from '@/backend/fakeBackEnd'
import { orderSubject } from '../payment'
import { successTip, type OrderKey, type PayResultData } from './payResult'
import { useTrackingNumber } from './useTrackingNumber'

vi.mock('@/backend/endpoints/logistics')
vi.mock('@/backend/endpoints/orders')

// Each row gives the facts that differ from the defaults, the match status, whether a visit is
// scheduled, and the expected text. The default 90,000 seconds are 1.04 days, which round up to
// the 2 in the call-back texts; 0 seconds count as unknown, so that row falls back to the plain
// tip.
it.each([
  ['goods', { isProductModeOrder: true }, 2, false, '商品出貨後'],
  ['staff to choose', {}, 1, false, '挑選服務人員'],
  ['a service that calls back', { is_callback: 1 }, null, false, '專人將於2個工作天內'],
  ['no staff found', {}, 6, false, '專人將於2個工作天內'],
  ['a visit that is scheduled already', {}, 6, true, /^訂單內容/],
  ['a call-back without a known time', { is_callback: 1, Seconds: 0 }, null, false, /^訂單內容/],
])('tells what follows a payment for %s', (_, given: object, matchStatus, isSchedule, expected) => {
  // The row's facts are spread last so that they override the defaults. The cast below is needed
  // because only the fields that successTip reads are filled in.
  const facts = { isProductModeOrder: false, is_callback: 0, Seconds: 90_000, ...given }
  const introData = { ...facts, ProcessTimes: [{ Type: 'SlowestResponse', Seconds: facts.Seconds }] }
  const result = { ...facts, introData } as unknown as PayResultData
  expect(successTip(result, { matchStatus, matchType: null, isSchedule })).toMatch(expected)
})

describe('the tracking number', () => {
  const readParcels = vi.mocked(orderGetKTJOrderContactSummaryUserView)
  const readWriteOffs = vi.mocked(orderGetIntegrationOrderWriteoff)
  const parcels = (...numbers: string[]) => responseWith(numbers.map((TrackingNumber) => ({ TrackingNumber }))) as never

  beforeEach(() => {
    vi.useFakeTimers()
    // Resetting also drops one-time answers that an earlier test queued but didn't use up. A
    // refused request counts as an empty list, so by default no parcel is ever found.
    readParcels.mockReset().mockRejectedValue(refusalWith())
    readWriteOffs.mockReset().mockResolvedValue(responseWith([{ RefundAmount: 0 }]))
  })
  afterEach(() => void vi.useRealTimers())

  // Returns the order's ref as well, so that a test can close the popup by setting it to null.
  function open(paid?: Partial<OrderKey>) {
    const order = shallowRef<OrderKey | null>({ orderId: 7, orderSn: 'S7', ...paid })
    return { order, ...useTrackingNumber(() => order.value) }
  }

  it('counts down after four failures, until the number comes', async () => {
    const { countdownTime, logisticsData, isLate } = open()
    await vi.advanceTimersByTimeAsync(2900)
    expect([readParcels.mock.calls.length, countdownTime.value]).toEqual([3, 0])
    // At 5.1 seconds the countdown, begun at 3 seconds, has ticked twice: 20 - 2 = 18. The last
    // parcel in the list is the one that counts, hence "new".
    await vi.advanceTimersByTimeAsync(2200)
    expect(countdownTime.value).toBe(18)
    readParcels.mockResolvedValue(parcels('old', 'new'))
    await vi.runAllTimersAsync()
    expect([logisticsData.value?.TrackingNumber, countdownTime.value, isLate.value]).toEqual(['new', 0, false])
  })

  it('waits for a parcel that is not listed yet', async () => {
    readParcels.mockResolvedValueOnce(responseWith([]))
    const { logisticsData } = open()
    readParcels.mockResolvedValue(parcels('new'))
    await vi.advanceTimersByTimeAsync(1100)
    expect(logisticsData.value?.TrackingNumber).toBe('new')
  })

  // The answers are used up in order: the first by the check before the countdown, the second by
  // the one after it. An empty list and a refusal both mean that no refund is known, so the result
  // is only late.
  it.each([
    ['a refund', [responseWith([{ RefundAmount: 1 }])], 'refunded'],
    ['a refund that comes late', [responseWith([]), responseWith([{ RefundAmount: 1 }])], 'refunded'],
    ['no write-off', [responseWith([]), responseWith([])], 'late'],
    ['a refused request', [refusalWith(), refusalWith()], 'late'],
  ])('takes %s for what it is, and only a refund for a cancelled order', async (_, writeOffs, expected) => {
    for (const writeOff of writeOffs)
      if (writeOff instanceof Error) readWriteOffs.mockRejectedValueOnce(writeOff)
      else readWriteOffs.mockResolvedValueOnce(writeOff)
    const { isRefunded, isLate } = open()
    await vi.runAllTimersAsync()
    expect([isRefunded.value, isLate.value]).toEqual([expected === 'refunded', expected === 'late'])
  })

  it("doesn't take an earlier payment's refund for one of this payment, which could then be made twice", async () => {
    // Records the payment as sent and paid, so that the order counts as being booked. A refund
    // taken for this payment's own would settle it and lift that block; with wasRefunded the
    // refund of 260 isn't even requested.
    const payment = noteSent({ subjects: [orderSubject(7)], way: 'card' })
    keepPaid(payment, true)
    readWriteOffs.mockResolvedValue(responseWith([{ RefundAmount: 260 }]))
    const { isRefunded, isLate } = open({ wasRefunded: true })
    await vi.runAllTimersAsync()
    expect([isRefunded.value, isLate.value, isBeingBooked(orderSubject(7))]).toEqual([false, true, true])
  })

  // 1.5 seconds fall between the first attempts, 10.5 into the countdown. After closing, a pending
  // sleep may still end, but it must not lead to another request, and the countdown's interval
  // must be cleared or the timers would never run out.
  it.each([1500, 10_500])('stops when the popup closes after %i ms', async (time) => {
    const { order, isLate } = open()
    await vi.advanceTimersByTimeAsync(time)
    order.value = null
    readParcels.mockClear()
    await vi.runAllTimersAsync()
    expect([readParcels.mock.calls, isLate.value]).toEqual([[], false])
  })
})
