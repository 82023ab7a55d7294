import { reactive, ref, shallowRef, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import { $checkMembership } from '@/backend/session/membership'
import { requestKey } from '@/navigation/browser/paymentBridges'
import { $appUpdateConfirm, $confirm, $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { mayPay } from '@/shell/dialogs/mayPay'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { goLineAdd } from '../../../lineAccounts'
import { useOrderDraftStore } from '../../../order/orderDraft'
import { cashierAddress, payByCard, savedCardAddress } from '../../../payment/cardPayment'
import {
  $getPaymentOption,
  isPaidInApp,
  paymentKey,
  paymentStatuses,
  paymentTypes,
  type Payment,
} from '../../../payment/payment'
import { payByGooglePay, payByPlusPay } from '../../../payment/phonePayments'
import { popupAfterPayment, type PayResultData, type ResultPopup } from '../../../payment/results/payResult'
import { loadOrder } from '../loadOrder'
import type { OrderPage } from '../useOrderDetail'
import { areBanksBusy } from './busyBanks'
import { getPaymentRequest } from './paymentRequest'
import { payResultOf } from './payResultOf'
import { t } from './texts'
import { useCardChoice } from './useCardChoice'

type PaymentStatus = (typeof paymentStatuses)[keyof typeof paymentStatuses]

/** Pays the order with the payment type that it was placed with. `PaymentPopups` draws the sheets and results. */
export function usePaying(page: OrderPage, isHere: () => boolean) {
  const { orderId } = page
  const cardChoice = useCardChoice()
  const resultPopup = ref<ResultPopup | 'appointedStore' | null>(null)
  const payResultData = shallowRef<PayResultData | null>(null)

  /** Somebody else may pay the order while a question or a sheet is open. */
  const isDue = () => isHere() && page.flags.value.canPay
  watch(
    () => page.hasLoaded.value && isDue(),
    (due) => due || (cardChoice.creditCardSelectorSwitch.value = false),
  )

  /** Shows how a payment ended, or what a parcel or laundry order needs next. */
  function showPopup(popup: ResultPopup | 'appointedStore', paymentStatus: PaymentStatus = paymentStatuses.paid) {
    payResultData.value = payResultOf(page, paymentStatus)
    resultPopup.value = popup
  }

  const showFailure = (status: PaymentStatus = paymentStatuses.failed) => showPopup('paymentResult', status)

  function showSuccess() {
    const mode = page.order.value.ServiceProcessMode?.Mode
    showPopup(mode === 'AppointedStore' ? 'appointedStore' : popupAfterPayment(mode))
  }

  /** Without a result, only the back end knows whether the member was charged. If it can't tell, the page stays as it is. */
  const readOrderAgain = () =>
    loadOrder(orderId, false)
      .then((order) => isHere() && page.update(order))
      .catch(() => null)

  /** The payment may have been refused because another phone has paid. */
  async function showFailureIfDue() {
    await whileWaiting(readOrderAgain())
    if (isDue()) showFailure()
  }

  async function payWithCard(payment: Payment, guid?: string) {
    let address: string | undefined
    const outcome = await payByCard(payment, {
      // After an interruption, the same page opens again instead of a second charge.
      address: async () => (address ??= guid ? await savedCardAddress(payment, guid) : cashierAddress(payment)),
    })
    if (!isHere()) return
    if (outcome === 'paid') showSuccess()
    else if (outcome === 'failed') await showFailureIfDue()
    else if (outcome === 'notPayable') showFailure(paymentStatuses.notPayable)
    else if (outcome === 'notStarted') throw new Error('The payment page did not open')
    else await readOrderAgain()
  }

  async function payWithGooglePay(payment: Payment) {
    const { order_id, order_sn, service_id: serviceId, OrderSend } = page.order.value
    useOrderDraftStore().setServiceDataOrderDetail({
      serviceId,
      orderAmount: payment.amount,
      orderId: order_id,
      orderSn: order_sn,
      contactFlag: Boolean(OrderSend?.ContactFlag),
    })
    const amount = await payByGooglePay(payment)
    if (!isHere()) return
    if (amount !== null) showSuccess()
    else await showFailureIfDue()
  }

  async function goPlusPayPayment(payment: Payment) {
    const outcome = await payByPlusPay(payment)
    if (!isHere()) return
    if (outcome === 'notStarted') throw new Error('The wallet got no payment code')
    if (outcome !== 'paid') return readOrderAgain()
    // The wallet has shown its own result, so only a notice follows.
    const mode = page.order.value.ServiceProcessMode?.Mode
    if (mode === 'AppointedStore' || popupAfterPayment(mode) !== 'paymentResult') showSuccess()
    else await page.reloadOrderData()
  }

  async function selectPaymentType(PaymentTypeId: number, paymentName: string) {
    if (PaymentTypeId === paymentTypes.none) return
    if (!isPaidInApp(PaymentTypeId)) return $appUpdateConfirm()
    const amount = page.records.value.orderDetailData.Payment?.AmountToPay ?? page.order.value.cost
    if (!(await mayPay(paymentKey(orderId), amount)) || !isDue()) return
    const card = PaymentTypeId === paymentTypes.card ? await cardChoice.chooseCard() : null
    if (card === undefined || !isDue()) return
    const request = await whileWaiting(getPaymentRequest(orderId))
    if (!(await mayPay(requestKey(request.HashCode), amount)) || !isDue()) return
    const payment = { request, service: page.service.value, amount, paymentName, isWanted: isDue }
    if (PaymentTypeId === paymentTypes.googlePay) return payWithGooglePay(payment)
    if (PaymentTypeId === paymentTypes.wallet) return goPlusPayPayment(payment)
    return payWithCard(payment, card?.guid)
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
    async () => {
      if (!$checkMembership()) return membershipConfirm()
      void $firebaseLogEvent('訂單詳情頁', 'button_前往付款')
      const { paymentOption } = page.flags.value
      const amount = page.records.value.orderDetailData.Payment?.AmountToPay ?? 0
      const [option] = paymentOption
      if (!option || !$getPaymentOption(amount, listOf(paymentOption)).length) return offerHelp()
      const [isBankBusy] = await whileWaiting(Promise.all([areBanksBusy(), readOrderAgain()]))
      if (isBankBusy && isDue())
        await alertAndWait({
          alertText: t('ServiceOrderDetail.GoPaymentTappayErrorText'),
          confirmButton: t('ServiceOrderDetail.GoPaymentTappayErrorConfirm'),
        })
      if (isDue()) await selectPaymentType(option.PaymentTypeId, option.PaymentTypeName)
    },
    {
      errors: {
        unknown: () => reloadToCheck(t('General.UnconfirmedPayment')),
        default() {
          if (!isHere()) return
          $showToast(t('ServiceOrderDetail.PaymentBrowserFail'))
          void readOrderAgain()
        },
      },
    },
  )

  function goPaymentCheck() {
    if (!page.flags.value.isMultiplePackageOrder) return goPayment()
    return alertAndWait(t('ServiceOrderDetail.GoPaymentMultiContactTips'))
  }

  function closePopups() {
    resultPopup.value = null
    cardChoice.creditCardSelectorSwitch.value = false
  }

  return reactive({ ...cardChoice, resultPopup, payResultData, goPaymentCheck, closePopups })
}
