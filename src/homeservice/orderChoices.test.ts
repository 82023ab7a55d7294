/*
 * Checks by example which payment methods are offered and which time slots a reservation code
 * stands for.
 */
import { expect, it } from 'vitest'
import { $getPaymentOption, $getTimeSlot } from './orderChoices'

it('offers the ways to pay that the amount and the phone allow', () => {
  const options = [1, 7, 8, 3].map((PaymentTypeId) => ({
    PaymentTypeId,
    MinimumOrderAmountOfEnablePaymentType: PaymentTypeId === 3 ? 500 : 0,
  }))
  const offered = (amount: number, phone: 'android' | 'ios' | 'web') =>
    $getPaymentOption(amount, options, phone).map(({ PaymentTypeId }) => PaymentTypeId)
  // 499 misses the minimum of 500 for method 3, and method 8 is dropped on android. On the web
  // both platform methods stay.
  expect(offered(499, 'android')).toEqual([1, 7])
  expect(offered(500, 'ios')).toEqual([1, 8, 3])
  expect(offered(500, 'web')).toEqual([1, 7, 8, 3])
})

it('names the time slot of a code, and all of them without one', () => {
  expect($getTimeSlot(4)).toEqual([{ title: '晚上', reservation: 4 }])
  // Code 0 matches no slot and so behaves like a missing code.
  expect([$getTimeSlot().length, $getTimeSlot(0).length]).toEqual([4, 4])
})
