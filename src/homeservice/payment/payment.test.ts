import { expect, it, vi } from 'vitest'
import { sentAbout } from '@/backend/cache/sent'
import { requestSubject } from '@/navigation/browser/paymentBridges'
import { payOnce } from '@/shell/dialogs/sendOnce'
import { $getPaymentOption, canPayWith, paymentOf, paymentTypes } from './payment'

vi.mock('@/device/dialogs/dialogs')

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

it('lets the storefront know of a payment', async () => {
  const request = { OrderId: 7, HashCode: 'hash', OrderSn: 'S7' }
  const service = { service_id: 101, service_title: '清潔' }
  const order = paymentOf({ request, service, amount: 1680, paymentName: '', isWanted: () => true })
  const payment = { ...order, way: 'card' } as const
  await payOnce(payment, () => Promise.resolve('failed'))
  expect(sentAbout([requestSubject('hash')])).toEqual([])
  await payOnce(payment, () => Promise.resolve('unknown'))
  expect(sentAbout([requestSubject('hash')])).toHaveLength(1)
})
