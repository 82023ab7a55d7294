import { expect, it } from 'vitest'
import { $getPaymentOption, canPayWith, paymentTypes } from './payment'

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
