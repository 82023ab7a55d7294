import { LostWrite } from '@/backend/http'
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

/** Resolves to the amount that was charged, or to null if the payment failed. Rejects if that can't be told. */
export async function payByGooglePay(payment: Payment, order: PaidOrder) {
  useOrderDraftStore().setServiceDataOrderDetail({
    serviceId: order.service_id,
    orderAmount: payment.amount,
    orderId: order.order_id,
    orderSn: order.order_sn,
    contactFlag: Boolean(order.OrderSend?.ContactFlag),
  })
  let charged = payment.amount
  const outcome = await payOnce({ ...paymentOf(payment), way: 'card' }, async (begin) => {
    const { amount, request, isWanted } = payment
    const charge = await whileWaiting(chargeCard(String(amount), request.HashCode, begin, isWanted))
    if (charge.outcome === 'paid') charged = charge.amount ?? charged
    return charge.outcome
  })
  recordPayment(payment, outcome === 'paid' || outcome === 'unknown' ? outcome : 'failed')
  if (outcome === 'paid') return charged
  if (outcome === 'unknown') throw new LostWrite('The charge has no result')
  if (!payment.isWanted()) return null
  if (outcome === 'unavailable') $showToast(t('ServiceCheckout.PaymentGooglePayNotSupport'))
  if (outcome === 'noToken') await alertAndWait({ alertTitle: '', alertText: t('ServiceCheckout.PaymentBrowserFail') })
  return null
}

/**
 * "notStarted": the back end gave no payment code, and the user hasn't been told. "dismissed": the calling page is
 * gone, or a tapped push closed the wallet and is about to open its own page, so don't navigate. Rejects with a
 * `LostWrite` if the wallet may have paid.
 */
export async function payByPlusPay(payment: Payment): Promise<'paid' | 'unpaid' | 'notStarted' | 'dismissed'> {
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
    if (outcome === 'unknown') throw new LostWrite('The wallet gave no result')
    return 'unpaid'
  } catch (error) {
    if (error instanceof LostWrite || error instanceof NotSent) throw error
    recordPayment(payment, 'failed')
    if (error instanceof WalletFailure && error.reason === 'noValue' && payment.isWanted())
      await alertAndWait(t('PlusPay.PlusPayLoginStatusError'))
    return 'unpaid'
  }
}
