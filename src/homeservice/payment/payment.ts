import { $firebaseLogEvent } from '@/base/analytics'
import type { PaymentRequest } from '@/backend/endpoints/orderPayments'
import type { Id } from '@/backend/http'
import type { PaymentType, Service } from '@/backend/records/services'
import { platform } from '@/device/platform'
import { requestSubject } from '@/navigation/browser/paymentBridges'
import { linkTo } from '@/shell/router/views'
import { reportAll } from '@/shell/reports'

/** The ways of paying: the values of `PaymentTypeId`. */
export const paymentTypes = {
  card: 1,
  transfer: 2,
  store: 3,
  cash: 4,
  wallet: 5,
  googlePay: 7,
  applePay: 8,
  /** Of an order that costs nothing. */
  none: 999,
} as const

const { card, wallet, googlePay, applePay } = paymentTypes
const platformOf: Record<number, typeof platform> = { [googlePay]: 'android', [applePay]: 'ios' }

const paidInApp = [card, wallet, googlePay] as const
/** The ways in which the app itself can charge the buyer. */
export type PaidInApp = (typeof paidInApp)[number]
export const isPaidInApp = (id: number): id is PaidInApp => (paidInApp as readonly number[]).includes(id)

/** What is due right after the order is paid in the app. The others are paid elsewhere, or later. */
export const canPayWith = ({ PaymentTypeId, PaymentTimingName }: Service['PaymentTypeWithPaymentTiming'][number]) =>
  PaymentTimingName !== 'AfterOrderEstablished' || isPaidInApp(PaymentTypeId)

/** The ways that the amount and the phone allow. */
export const $getPaymentOption = <T extends PaymentType>(amount: number, options: T[], phone = platform) =>
  options.filter(
    ({ PaymentTypeId, MinimumOrderAmountOfEnablePaymentType }) =>
      MinimumOrderAmountOfEnablePaymentType <= amount &&
      (phone === 'web' || (platformOf[PaymentTypeId] ?? phone) === phone),
  )

/** The storefront's codes for how a payment ended. `notPayable`: the order has changed or was cancelled meanwhile. */
export const paymentStatuses = { paid: 0, failed: 1, notPayable: 999 } as const

/** What every way of paying is given. A way only reports its outcome; the calling page decides where to go. */
export interface Payment {
  request: PaymentRequest
  service: Pick<Service, 'service_id' | 'service_title'>
  amount: number
  /** For a balance that was added to a paid order: what has been paid before. */
  booked?: number
  /** The payment type's name, for analytics. */
  paymentName: string
  /** False once the calling page is gone. Nothing is asked or opened after that. */
  isWanted: () => boolean
}

/** A balance that is added to a paid order is another payment. */
export const orderSubject = (orderId: Id, isBalance = false) => `${isBalance ? 'balance of order' : 'order'} ${orderId}`

/** For `payOnce`. */
export const paymentOf = ({ request: { OrderId, HashCode }, service, amount, booked }: Payment) => ({
  // The storefront knows only the second one.
  subject: [orderSubject(OrderId, booked !== undefined), requestSubject(HashCode)],
  amount,
  booked,
  title: service.service_title,
  page: linkTo('serviceOrderDetail', { orderId: OrderId }),
})

/** Other outcomes aren't logged. */
const prefixes: Partial<Record<string, string>> = {
  paid: '付款成功',
  failed: '付款失敗',
  unknown: '付款失敗',
  leftAtBank: '付款失敗',
  notPayable: '付款失敗',
  cancelled: '付款取消',
  signInDeclined: '付款取消',
}

/** For analytics. */
export function recordPayment({ service, paymentName }: Payment, outcome: string) {
  const prefix = prefixes[outcome]
  if (!prefix) return
  const [serviceId, serviceTitle] = [String(service.service_id), service.service_title]
  void $firebaseLogEvent('訂單流程', `${prefix}_${paymentName}_${serviceId}_${serviceTitle}`)
  if (outcome === 'paid') reportAll('paymentSuccess', { serviceId, serviceTitle, paymentName })
}
