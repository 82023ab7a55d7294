/*
 * Checks which ways to pay are offered, and how `payOnce` uses the subjects that `paymentOf` gives
 * a payment. One subject names the order by its id, the other by its hash code, which is all that
 * the storefront's own requests carry. The last two tests use different hash codes, so what one
 * leaves behind doesn't affect the other.
 */
import { expect, it, vi } from 'vitest'
import { sentAbout } from '@/backend/cache/sent'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { askForCard } from '@/device/vendors/cardSheet'
import { handleGooglePayRequest, requestSubject } from '@/navigation/browser/paymentBridges'
import { NotSent } from '@/shell/dialogs/outcomes'
import { payOnce } from '@/shell/dialogs/sendOnce'
import { $getPaymentOption, canPayWith, paymentOf, paymentTypes } from './payment'

vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/vendors/cardSheet')

const { card, store, googlePay, applePay } = paymentTypes

it('offers the ways to pay that the amount, the phone and the app allow', () => {
  // The store has a minimum of 500 and isn't due right after the order, so `canPayWith` keeps it
  // although the app can't charge it.
  const options = [card, googlePay, applePay, store].map((PaymentTypeId) => ({
    PaymentTypeId,
    MinimumOrderAmountOfEnablePaymentType: PaymentTypeId === store ? 500 : 0,
    PaymentTypeName: '',
    PaymentTimingName: PaymentTypeId === store ? 'None' : 'AfterOrderEstablished',
  }))
  // By default `canPayWith` has already removed Apple Pay, which is due at once but not charged by
  // the app.
  const offered = (amount: number, phone: 'android' | 'ios' | 'web', among = options.filter(canPayWith)) =>
    $getPaymentOption(amount, among, phone).map(({ PaymentTypeId }) => PaymentTypeId)
  expect(offered(499, 'android')).toEqual([card, googlePay])
  // The minimum itself is enough: 500 admits the store, 499 above does not.
  expect(offered(500, 'ios')).toEqual([card, store])
  expect(offered(500, 'web')).toEqual([card, googlePay, store])
  // With the unfiltered list, Apple Pay passes on its own platform.
  expect(offered(0, 'ios', options)).toEqual([card, applePay])
})

it('lets the storefront know of a payment', async () => {
  const request = { OrderId: 7, HashCode: 'hash', OrderSn: 'S7' }
  const service = { service_id: 101, service_title: '清潔' }
  const order = paymentOf({ request, service, amount: 1680, paymentName: '', isWanted: () => true })
  const payment = { ...order, way: 'card' } as const
  await payOnce(payment, () => Promise.resolve('failed'))
  // A certain failure leaves no trace, while "unknown" below does, and can be found by the hash
  // code alone.
  expect(sentAbout([requestSubject('hash')])).toEqual([])
  await payOnce(payment, () => Promise.resolve('unknown'))
  expect(sentAbout([requestSubject('hash')])).toHaveLength(1)
})

it('asks for a day whether a balance was paid on the storefront, which may have been the order itself', async () => {
  // Only the date is faked, so that timers keep running.
  vi.useFakeTimers({ toFake: ['Date'] })
  fakeBackEnd({ AppPayment: () => success({ Amount: 1680 }) })
  vi.mocked(askForCard).mockResolvedValue({ outcome: 'token', prime: 'prime' })
  expect(await handleGooglePayRequest({ amount: '1680', hashCode: 'request' })).toBe('success')
  const request = { OrderId: 8, HashCode: 'request', OrderSn: 'S8' }
  const service = { service_id: 101, service_title: '清潔' }
  // The 400 due and the 1280 booked add up to the 1680 just charged. As a balance has its own
  // order subject, only the hash code links the two payments.
  const balance = paymentOf({ request, service, amount: 400, booked: 1280, paymentName: '', isWanted: () => true })
  const pay = () => payOnce({ ...balance, way: 'card' }, () => Promise.resolve('failed'))
  await expect(pay()).rejects.toBeInstanceOf(NotSent)
  // 25 hours, just past the day. "failed" then comes from the callback itself, which shows that
  // the payment was let through.
  vi.setSystemTime(Date.now() + 25 * 3_600_000)
  expect(await pay()).toBe('failed')
  vi.useRealTimers()
})
