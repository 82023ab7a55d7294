import { expect, it } from 'vitest'
import { sentPayment } from '@/backend/cache/sentPayments'
import { requestKey } from '@/navigation/browser/paymentBridges'
import { $getPaymentOption, canPayWith, paymentTypes, recordPayment } from './payment'

const { card, store, googlePay, applePay } = paymentTypes

it('offers the ways to pay that the amount, the phone and the app allow', () => {
  const options = [card, googlePay, applePay, store].map((PaymentTypeId) => ({
    PaymentTypeId,
    MinimumOrderAmountOfEnablePaymentType: PaymentTypeId === store ? 500 : 0,
    PaymentTypeName: '',
    PaymentTimingName: PaymentTypeId === store ? 'None' : 'AfterOrderEstablished',
  }))
  const offered = (amount: number, phone: 'android' | 'ios' | 'web', among = options.filter(canPayWith)) =>
    $getPaymentOption(amount, among, phone).map(({ PaymentTypeId }) => PaymentTypeId)
  expect(offered(499, 'android')).toEqual([card, googlePay])
  expect(offered(500, 'ios')).toEqual([card, store])
  expect(offered(500, 'web')).toEqual([card, googlePay, store])
  expect(offered(0, 'ios', options)).toEqual([card, applePay])
})

it('lets the storefront know of a payment, although its wallet names no amount', () => {
  const request = { OrderId: 7, HashCode: 'hash', OrderSn: 'S7' }
  const service = { service_id: 101, service_title: '清潔' }
  const payment = { request, service, amount: 1680, paymentName: '', isWanted: () => true }
  recordPayment(payment, 'failed')
  expect(sentPayment(requestKey('hash'), 0)).toBeUndefined()
  recordPayment(payment, 'unknown')
  expect([0, 1680, 400].map((due) => sentPayment(requestKey('hash'), due))).toEqual(['unknown', 'unknown', undefined])
})
