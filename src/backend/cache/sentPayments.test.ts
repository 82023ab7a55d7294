/*
 * Checks that a reported payment survives a restart, is kept per member and amount, and loses its
 * hold with age. `start` loads a fresh copy of the module, which must then rely on localStorage
 * alone.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { memberId } from '../session/membership'

vi.mock('../session/membership')

/** As after a restart of the app. */
async function start(member: number | null = 1) {
  vi.resetModules()
  // Imported after the reset, so that the member is set on the same mock that `sentPayments` is
  // about to load.
  const membership = await import('../session/membership')
  vi.mocked(membership.memberId).mockReturnValue(member)
  return import('./sentPayments')
}

const day = 86_400_000

beforeEach(() => {
  // Only the date is fake; real timers keep running.
  vi.useFakeTimers({ toFake: ['Date'] })
  localStorage.clear()
  vi.mocked(memberId).mockReset()
  return () => vi.useRealTimers()
})

it('a payment is remembered after a restart, for its member and its amount', async () => {
  const { reportPayment } = await start()
  reportPayment('order 7', 500, true)
  reportPayment('order 8', 500, false)
  const { sentPayment, forgetPayment } = await start()
  expect(sentPayment('order 7', 500)).toBe('paid')
  expect(sentPayment('order 7', 400)).toBeUndefined() // due later
  expect(sentPayment('order 8', 500)).toBe('unknown')
  forgetPayment('order 7')
  expect(sentPayment('order 7', 500)).toBeUndefined()
  expect((await start(2)).sentPayment('order 8', 500)).toBeUndefined()
  expect((await start(1)).sentPayment('order 8', 500)).toBe('unknown')
})

it('a payment that is never booked does not block another one for good', async () => {
  const { reportPayment, sentPayment } = await start()
  reportPayment('order 7', 500, true)
  // At exactly one day 'paid' becomes 'unknown'. The 13 days added below make 14, when the payment
  // no longer counts.
  vi.setSystemTime(Date.now() + day)
  expect(sentPayment('order 7', 500)).toBe('unknown')
  vi.setSystemTime(Date.now() + 13 * day)
  expect(sentPayment('order 7', 500)).toBeUndefined()
})
