import { $firebaseLogEvent } from '@/base/analytics'
import { reportPayment } from '@/backend/cache/sentPayments'
import type { PaymentRequest } from '@/backend/endpoints/payments'
import type { Id } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { reportAll } from '@/shell/reports'

/** The values of `PaymentTypeId` that the app can pay with. */
export const paymentTypes = { card: 1, wallet: 5, googlePay: 7 } as const

/** What is paid in the app has to be a way that it knows. The others are paid elsewhere, or later. */
export const canPayWith = ({ PaymentTypeId, PaymentTimingName }: Service['PaymentTypeWithPaymentTiming'][number]) =>
  PaymentTimingName !== 'AfterOrderEstablished' || Object.values<number>(paymentTypes).includes(PaymentTypeId)

/** The storefront's codes for how a payment ended. `notPayable`: the order has changed or was cancelled meanwhile. */
export const paymentStatuses = { paid: 0, failed: 1, notPayable: 999 } as const

/** What every way of paying is given. A way only reports its outcome; the calling page decides where to go. */
export interface Payment {
  request: PaymentRequest
  service: Pick<Service, 'service_id' | 'service_title'>
  amount: number
  /** The payment type's name, for analytics. */
  paymentName: string
  /** False once the calling page is gone. Nothing is asked or opened after that. */
  isWanted: () => boolean
}

/** Names an order's payments, for `reportPayment`. */
export const paymentKey = (orderId: Id) => `order ${orderId}`

const prefixes = { paid: '付款成功', failed: '付款失敗', unknown: '付款失敗', cancelled: '付款取消' }

/** For analytics, and so that nothing is paid twice. */
export function recordPayment({ request, service, amount, paymentName }: Payment, outcome: keyof typeof prefixes) {
  if (outcome === 'paid' || outcome === 'unknown')
    reportPayment(paymentKey(request.OrderId), amount, outcome === 'paid')
  const [serviceId, serviceTitle] = [String(service.service_id), service.service_title]
  void $firebaseLogEvent('訂單流程', `${prefixes[outcome]}_${paymentName}_${serviceId}_${serviceTitle}`)
  if (outcome === 'paid') reportAll('paymentSuccess', { serviceId, serviceTitle, paymentName })
}
