import { reactive, ref, shallowRef, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import type { SavedCard } from '@/backend/endpoints/account'
import { orderCheckHasWriteOffData } from '@/backend/endpoints/orders'
import type { PaymentType } from '@/backend/records/services'
import { $checkMembership } from '@/backend/session/membership'
import { succeeded } from '@/device/platform'
import { $appUpdateConfirm, $confirm, $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { askBeforePaying } from '@/shell/dialogs/sendOnce'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { amountFact, useAgreement } from '@/shell/page/useAgreement'
import { goLineAdd } from '../../../lineAccounts'
import { cashierAddress, payByCard, savedCardAddress } from '../../../payment/cardPayment'
import {
  $getPaymentOption,
  isPaidInApp,
  orderSubject,
  paymentStatuses,
  paymentTypes,
  type PaidInApp,
  type Payment,
} from '../../../payment/payment'
import { payByGooglePay, payByPlusPay } from '../../../payment/phonePayments'
import {
  payResultOf,
  popupAfterPayment,
  tellPaidBeforeNotice,
  type PayResultData,
  type ResultPopup,
} from '../../../payment/results/payResult'
import { amountDue, paidSoFar } from '../loadOrder'
import type { OrderPage } from '../useOrderDetail'
import { areBanksBusy } from './busyBanks'
import { createPaymentRequest, findPaymentRequest } from './paymentRequest'
import { t } from './texts'
import { useCardChoice } from './useCardChoice'

interface Due {
  amount: number
}

interface PaymentEnd {
  outcome: Awaited<ReturnType<typeof payByPlusPay | typeof payByCard>>
  /** If it isn't the amount that was asked for. */
  charged?: number | null
}

/** Pays the order with the payment type that it was placed with. `PaymentPopups` draws the sheets and results. */
export function usePaying(page: OrderPage, isHere: () => boolean) {
  const { orderId } = page
  const cardChoice = useCardChoice()
  const resultPopup = ref<ResultPopup | 'appointedStore' | null>(null)
  const payResultData = shallowRef<PayResultData | null>(null)

  /** Somebody else may pay the order while a question or a sheet is open. */
  const canPay = () => page.flags.value.canPay
  const isDue = () => isHere() && canPay()
  watch(
    () => page.hasLoaded.value && isDue(),
    (due) => due || (cardChoice.creditCardSelectorSwitch.value = false),
  )

  const amountNow = () => amountDue(page.records.value.orderDetailData)
  const { stillAgreed } = useAgreement({
    async read() {
      await page.readNow()
      return canPay() ? { amount: amountNow() } : t('General.NothingDue')
    },
    facts: ({ amount }) => [amountFact(t('ServiceCheckout.AmountDue'), amount)],
  })

  /** Before the payment: an order that is read after it may have this one's refund. */
  let wasRefunded = false

  /** Shows how a payment ended, or what a parcel or laundry order needs next. `paid` is null after a failure. */
  function showPopup(popup: ResultPopup | 'appointedStore', paid: number | null, failure?: number) {
    const { order, service } = page
    payResultData.value = { ...payResultOf(order.value, service.value, paid, failure), wasRefunded }
    resultPopup.value = popup
  }

  /** Without a result, only the back end knows whether the member was charged. If it can't tell, the page stays as it is. */
  const readOrderAgain = () => page.readNow().catch(() => null)

  function pay(payment: Payment, PaymentTypeId: PaidInApp, guid?: string): Promise<PaymentEnd> {
    const ways = {
      [paymentTypes.wallet]: async () => ({ outcome: await payByPlusPay(payment) }),
      [paymentTypes.googlePay]: () => payByGooglePay(payment, page.order.value),
      [paymentTypes.card]: async () => ({
        outcome: await payByCard(payment, {
          address: (begin) => (guid ? savedCardAddress(payment, guid, begin) : cashierAddress(payment)),
        }),
      }),
    } satisfies Record<PaidInApp, () => Promise<PaymentEnd>>
    return ways[PaymentTypeId]()
  }

  async function showOutcome(outcome: PaymentEnd['outcome'], PaymentTypeId: number, paid: number) {
    if (outcome === 'notStarted') throw new Error('The payment did not start')
    if (outcome === 'notPayable') return showPopup('paymentResult', null, paymentStatuses.notPayable)
    if (outcome === 'failed') return showPopup('paymentResult', null, paymentStatuses.failed)
    if (outcome !== 'paid') return void readOrderAgain() // not awaited: the member may want to pay at once
    const mode = page.order.value.ServiceProcessMode?.Mode
    const popup = mode === 'AppointedStore' ? 'appointedStore' : popupAfterPayment(mode)
    // The wallet has shown its own result, so only a notice follows.
    if (PaymentTypeId === paymentTypes.wallet && popup === 'paymentResult') return page.reloadOrderData()
    showPopup(popup, paid)
    tellPaidBeforeNotice(popup)
  }

  async function selectPaymentType(type: PaymentType, shown: Due): Promise<unknown> {
    const { PaymentTypeId, PaymentTypeName: paymentName } = type
    if (PaymentTypeId === paymentTypes.none) return
    if (!isPaidInApp(PaymentTypeId)) return $appUpdateConfirm()
    await askBeforePaying({ subject: orderSubject(orderId, page.flags.value.isPendingPayment) })
    let due = shown
    let card: SavedCard | null | undefined = null
    if (PaymentTypeId === paymentTypes.card) {
      due = await stillAgreed(shown) // before the sheet covers it
      card = await cardChoice.chooseCard(due.amount)
      if (card === undefined && (canPay() || !isHere())) return
    }
    // Unlike the page, a charge waits until what has been paid is booked.
    const booking = succeeded(orderCheckHasWriteOffData({ OrderId: orderId }))
    const [existing] = await whileWaiting(Promise.all([findPaymentRequest(orderId), booking]))
    const { amount } = await stillAgreed(due)
    const request = existing ?? (await whileWaiting(createPaymentRequest(orderId)))
    const booked = page.flags.value.isPendingPayment ? paidSoFar(page.records.value.orderDetailData) : undefined
    const payment = { request, service: page.service.value, amount, booked, paymentName, isWanted: isDue }
    wasRefunded = page.order.value.has_LastRefundAmount
    const { outcome, charged } = await pay(payment, PaymentTypeId, card?.guid)
    if (!isHere()) return
    if (outcome === 'failed' || outcome === 'unpaid') {
      // It may have been refused because another phone has paid, or because the amount has changed.
      await whileWaiting(readOrderAgain())
      if (!isDue() || amountNow() !== amount) return selectPaymentType(type, { amount })
      if (outcome === 'unpaid') return
    }
    await showOutcome(outcome, PaymentTypeId, charged ?? amount)
  }

  async function offerHelp() {
    const question = {
      confirmText: t('ServiceOrderDetail.GoPaymentNoValidOptionText'),
      confirmButton: t('ServiceOrderDetail.GoPaymentNoValidOptionConfirm'),
    }
    if (await $confirm(question)) goLineAdd()
  }

  /** Only one payment runs at a time, until its outcome is known. */
  const { run: goPayment } = useAction(
    async (shown: Due) => {
      if (!$checkMembership()) return membershipConfirm()
      void $firebaseLogEvent('訂單詳情頁', 'button_前往付款')
      const { paymentOption } = page.flags.value
      const [option] = paymentOption
      if (!option || !$getPaymentOption(shown.amount, listOf(paymentOption)).length) return offerHelp()
      if (await whileWaiting(areBanksBusy()))
        await alertAndWait({
          alertText: t('ServiceOrderDetail.GoPaymentTappayErrorText'),
          confirmButton: t('ServiceOrderDetail.GoPaymentTappayErrorConfirm'),
        })
      if (isHere()) await selectPaymentType(option, shown)
    },
    {
      errors: {
        default() {
          if (!isHere()) return
          $showToast(t('ServiceOrderDetail.PaymentBrowserFail'))
          void readOrderAgain()
        },
      },
    },
  )

  function goPaymentCheck() {
    if (!page.flags.value.isMultiplePackageOrder) return goPayment({ amount: amountNow() })
    return alertAndWait(t('ServiceOrderDetail.GoPaymentMultiContactTips'))
  }

  function closePopups() {
    resultPopup.value = null
    cardChoice.creditCardSelectorSwitch.value = false
  }

  return reactive({ ...cardChoice, resultPopup, payResultData, goPaymentCheck, closePopups })
}
