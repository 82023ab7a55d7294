import { chargeCard, payByWallet } from '@/navigation/browser/paymentBridges'
import { plusPay, WalletFailure } from '@/payments/wallet/plusPay'
import { $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { NotSent } from '@/shell/dialogs/outcomes'
import { payOnce } from '@/shell/dialogs/sendOnce'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useOrderDraftStore } from '../parts/orderDraft'
import { paymentOf, recordPayment, type Payment } from './payment'
import type { PaidOrder } from './results/payResult'
import { t } from './texts'

/** "unpaid": the user has closed the payment sheet. `charged` is the amount that was taken. */
export async function payByGooglePay(payment: Payment, order: PaidOrder) {
  useOrderDraftStore().orderDetail = {
    serviceId: order.service_id,
    orderAmount: payment.amount,
    orderId: order.order_id,
    orderSn: order.order_sn,
    contactFlag: Boolean(order.OrderSend?.ContactFlag),
  }
  let charged = payment.amount
  const outcome = await payOnce({ ...paymentOf(payment), way: 'card' }, async (begin) => {
    const { amount, request, isWanted } = payment
    const charging = chargeCard(String(amount), request.HashCode, begin, isWanted)
    const charge = await whileWaiting(charging, false) // recorded at once, while `payOnce` waits below an alarm
    if (charge.outcome === 'paid') charged = charge.amount ?? charged
    return charge.outcome
  })
  recordPayment(payment, outcome === 'noToken' || outcome === 'unavailable' ? 'failed' : outcome)
  if (outcome === 'paid' || outcome === 'unknown') return { outcome, charged }
  if (outcome === 'cancelled') return { outcome: 'unpaid', charged: null } as const
  const failed = { outcome: 'failed', charged: null } as const
  if (!payment.isWanted()) return failed
  if (outcome === 'unavailable') $showToast(t('ServiceCheckout.PaymentGooglePayNotSupport'))
  if (outcome === 'noToken') await alertAndWait({ alertTitle: '', alertText: t('ServiceCheckout.PaymentBrowserFail') })
  return failed
}

/**
 * "notStarted": the back end gave no payment code, and the user hasn't been told. "dismissed": the calling page is
 * gone, or a tapped push closed the wallet and is about to open its own page, so don't navigate.
 */
export async function payByPlusPay(
  payment: Payment,
): Promise<'paid' | 'unpaid' | 'unknown' | 'notStarted' | 'dismissed'> {
  try {
    const outcome = await payOnce({ ...paymentOf(payment), way: 'wallet' }, (begin) =>
      payByWallet(plusPay, payment.request.HashCode, begin, payment.isWanted),
    )
    recordPayment(payment, outcome)
    if (outcome === 'abandoned') return 'dismissed'
    if (outcome === 'noCode') return 'notStarted'
    if (outcome === 'signingIn' || outcome === 'signInDeclined') return 'unpaid'
    if (outcome === 'paid') return 'paid'
    if (plusPay.wasDismissed()) return 'dismissed'
    return outcome === 'unknown' ? outcome : 'unpaid'
  } catch (error) {
    if (error instanceof NotSent) throw error
    recordPayment(payment, 'failed')
    if (error instanceof WalletFailure && error.reason === 'noValue' && payment.isWanted())
      await alertAndWait(t('PlusPay.PlusPayLoginStatusError'))
    return 'unpaid'
  }
}
