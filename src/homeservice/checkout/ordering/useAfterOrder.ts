/*
 * Takes an order that has just been created to its end on screen: photos first, then the search
 * for a match or the payment, then a result popup or a page outside the checkout. handOver is the
 * way in and returns once a sheet is up or the checkout is left. The sheet's button calls
 * handleOrderCreateClick, which runs the `next` step stored with that sheet. Since the user may
 * leave during a wait, `isHere` is asked again before the screen changes, and `untold` remembers
 * an order that still has to be announced if the checkout closes.
 */
import { onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { orderPaySend, type PaymentRequest } from '@/backend/endpoints/orderPayments'
import { orderGetOrderDetailsInfo } from '@/backend/endpoints/orders'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $alert, $confirm, $disconnectionShowToast, $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { NotSent } from '@/shell/dialogs/outcomes'
import { askBeforePaying } from '@/shell/dialogs/sendOnce'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { quietMoment } from '@/shell/notices/interruptions'
import { reportIfBug } from '@/shell/page/reportIfBug'
import { amountFact, useAgreement } from '@/shell/page/useAgreement'
import { openings } from '@/shell/router/closing'
import { serviceScreenClose } from '@/shell/router/screens'
import { openPage } from '@/shell/router/views'
import { matchStatuses } from '../../matching'
import { amountDue } from '../../orders/detail/loadOrder'
import { createPaymentRequest } from '../../orders/detail/paying/paymentRequest'
import { cashierAddress, payByCard, savedCardAddress } from '../../payment/cardPayment'
import { isPaidInApp, orderSubject, paymentStatuses, paymentTypes, type Payment } from '../../payment/payment'
import { payByGooglePay, payByPlusPay } from '../../payment/phonePayments'
import {
  payResultOf,
  popupAfterPayment,
  tellPaidBeforeNotice,
  type PayResultData,
  type ResultPopup,
} from '../../payment/results/payResult'
import { useServiceStore } from '../../serviceStore'
import { isVendorConsultation } from '../../serviceRecord'
import { createdSheet, matchedSheet, type CreatedSheet } from './createdSheet'
import type { PlacedOrder } from './createOrder'
import type { OrderRun } from './orderRun'
import { t } from './texts'
import { goChatDetailPage, goDetailPage, goListPage, isOrderShown, showOrder } from './waysOut'

/** How long the searching sheet shows, at least and at most. The order's page tells the outcome, too. */
const [shortestSearch, longestSearch] = [2000, 60_000]

const keyOf = ({ order }: PlacedOrder) => ({ orderId: order.order_id, orderSn: order.order_sn })
const popupOf = ({ order }: PlacedOrder) => popupAfterPayment(order.ServiceProcessMode?.Mode)

/** Resolves to null if nothing is due yet, as when the service is charged after its completion. */
async function requestPayment({ order: { order_id: OrderId }, paymentOption }: PlacedOrder) {
  // Other timings, or no payment option at all, go through orderPaySend and give null, which
  // preparePayment tells apart from a failed request.
  if (paymentOption?.PaymentTimingName === 'AfterOrderEstablished') return createPaymentRequest(OrderId)
  await orderPaySend({ OrderId })
  return null
}

/** The order with the host's amount in place of the app's own sum. It may have been paid on another phone. */
async function readPlaced(placed: PlacedOrder): Promise<PlacedOrder | string> {
  const amount = amountDue(dataOf(await orderGetOrderDetailsInfo({ orderId: placed.order.order_id })))
  // A copy, so that the caller's order keeps the amount it was created with and pay can compare
  // the two.
  return amount > 0 ? { ...placed, amount } : t('General.NothingDue')
}

/** Leads from an order that exists through the matching or the payment, and out of the checkout. */
export function useAfterOrder({ checkout: { introData }, isHere }: OrderRun) {
  const service = useServiceStore()
  const searchPopupOpen = ref(false)
  /** The order-created sheet is open while this is set. */
  const orderCreatePopup = shallowRef<(CreatedSheet & { next: () => unknown }) | null>(null)
  const resultPopup = ref<ResultPopup | null>(null)
  const payResultData = shallowRef<PayResultData | null>(null)
  /** An order of which no sheet has told yet, or whose sheet is still open. */
  let untold: PlacedOrder | undefined
  // Does nothing until awaitMatch replaces it, so disposal can call it for an order that was never
  // matched.
  let stopSearch = () => {}
  const { stillAgreed } = useAgreement({
    read: readPlaced,
    facts: ({ amount }) => [amountFact(t('ServiceCheckout.AmountDue'), amount)],
  })

  // Ending the search also resolves the promise that handOver may be waiting on. The store's match
  // result is emptied so that it can't be taken for the outcome of a later order.
  onScopeDispose(() => {
    stopSearch()
    service.setFirebaseMatchResult({})
    if (untold) void announce(untold) // a tapped push has closed the checkout
  })

  /** `orderAmount` is null if the payment failed. */
  function showResult(placed: PlacedOrder, orderAmount: number | null, failure?: number) {
    payResultData.value = payResultOf(placed.order, introData, orderAmount, failure)
    // A null amount opens the failure view whatever the order's mode. Otherwise the mode picks the
    // popup, which for some orders is 'paymentResult' as well.
    resultPopup.value = orderAmount === null ? 'paymentResult' : popupOf(placed)
    tellPaidBeforeNotice(resultPopup.value)
  }

  async function goCreditCardPayment(placed: PlacedOrder, payment: Payment) {
    const outcome = await payByCard(payment, {
      address: (begin) => (placed.card ? savedCardAddress(payment, placed.card.guid, begin) : cashierAddress(payment)),
      leaveQuestion: t('ServiceCheckout.PaymentBrowserCheckoutCancel'),
    })
    // The payment can outlast the checkout. Without this check, a late answer would open a popup
    // or move a user who is already elsewhere.
    if (!isHere()) return
    if (outcome === 'left') return goListPage()
    // With no certain outcome, neither success nor failure may be claimed, so the order's own page
    // has to tell.
    if (outcome === 'unknown') return goDetailPage(keyOf(placed))
    if (outcome === 'notPayable') return showResult(placed, null, paymentStatuses.notPayable)
    // What remains here besides 'paid' counts as a failed payment, shown by a null amount. Only
    // 'notStarted' falls through to the notice below.
    if (outcome !== 'notStarted') return showResult(placed, outcome === 'paid' ? placed.amount : null)
    $showToast(t('ServiceOrderDetail.PaymentBrowserFail'))
    goDetailPage(keyOf(placed))
  }

  async function goPlusPayPayment(placed: PlacedOrder, payment: Payment) {
    const outcome = await payByPlusPay(payment)
    // After 'dismissed' nothing opens or closes.
    if (!isHere() || outcome === 'dismissed') return
    // The wallet has shown its own result, so only a notice follows.
    if (outcome === 'paid' && popupOf(placed) !== 'paymentResult') return showResult(placed, placed.amount)
    // A paid order whose popup would be 'paymentResult' also arrives here and goes to its page
    // without a notice.
    if (outcome === 'notStarted') $showToast(t('ServiceOrderDetail.PaymentBrowserFail'))
    goDetailPage(keyOf(placed))
  }

  // Runs as the `next` step of the sheet that preparePayment opens, and whatever it throws ends in
  // leadToOrder. The amount is read again first: if the order was created at 1000 and the host now
  // says 900, the first request is dropped and a new one is made for 900.
  async function pay(created: PlacedOrder, firstRequest: PaymentRequest) {
    await askBeforePaying({ subject: orderSubject(created.order.order_id) })
    const placed = await stillAgreed(created)
    // A payment request is for one amount.
    const request = placed.amount === created.amount ? firstRequest : await whileWaiting(requestPayment(placed))
    // Caught by leadToOrder, which shows the notice and opens the order's page.
    if (!request) throw new Error('Nothing is due yet')
    const { PaymentTypeId = 0, PaymentTypeName: paymentName = '' } = placed.paymentOption ?? {}
    const payment = { request, service: introData, amount: placed.amount, paymentName, isWanted: isHere }
    // Functions rather than calls, so that only the chosen way of paying starts.
    const ways = {
      [paymentTypes.card]: () => goCreditCardPayment(placed, payment),
      [paymentTypes.googlePay]: async () => {
        const { outcome, charged } = await payByGooglePay(payment, placed.order)
        // The result shows the amount that was charged, which can differ in source from
        // `placed.amount`. A null here makes showResult tell of a failure.
        if (outcome === 'paid' || outcome === 'failed') showResult(placed, charged)
        else if (isHere()) goDetailPage(keyOf(placed))
      },
      [paymentTypes.wallet]: () => goPlusPayPayment(placed, payment),
    }
    return isPaidInApp(PaymentTypeId) ? ways[PaymentTypeId]() : goDetailPage(keyOf(placed))
  }

  /** The order can be paid there, or shows whether it is. */
  function leadToOrder(placed: PlacedOrder, error: unknown) {
    reportIfBug(error)
    if (!isHere()) return
    // NotSent gets no notice of a failed payment, but the order's page opens all the same.
    if (!(error instanceof NotSent)) $showToast(t('ServiceOrderDetail.PaymentBrowserFail'))
    goDetailPage(keyOf(placed))
  }

  const leadOn = (placed: PlacedOrder) => () =>
    isVendorConsultation(introData) ? goChatDetailPage(placed.order.order_id, isHere) : goDetailPage(keyOf(placed))

  /** Resolves once the outcome shows or the checkout is left. */
  function awaitMatch(placed: PlacedOrder) {
    // Replaced when the promise below is made. The watcher isn't immediate, so it can't call this
    // placeholder first.
    let end = () => {}
    const waited = ref(0)
    // `waited` steps from 0 to 2000 to 60000, and each step runs the watcher again. A match that
    // arrives after 500 ms is held back because `waited` is still 0, and shows at 2000. One that
    // arrives after 5 seconds shows at once. Without any, the plain order-created sheet opens at
    // 60000.
    const timers = [shortestSearch, longestSearch].map((time) => setTimeout(() => (waited.value = time), time))
    const stopWatching = watch([waited, () => service.firebaseMatchResult], ([waited, match]) => {
      // If matching couldn't be started, no result is awaited from the store. The failure still
      // waits for the shortest search time.
      const status = placed.matching === 'failed' ? matchStatuses.requestFailed : match.matchStatus
      const outcome = matchedSheet(introData, placed, status, match.matchType)
      const sheet = outcome ?? (waited === longestSearch ? createdSheet(introData, placed) : null)
      if (!waited || !sheet) return
      searchPopupOpen.value = false
      orderCreatePopup.value = { ...sheet, next: leadOn(placed) }
      end()
    })
    // Calling `end` matters as much as clearing the timers: otherwise handOver would stay pending
    // after the checkout is gone.
    stopSearch = () => {
      timers.forEach(clearTimeout)
      stopWatching()
      end()
    }
    searchPopupOpen.value = true
    return new Promise<void>((resolve) => (end = resolve))
  }

  /** A link or a push has led the user away before the app could tell of the order, unless it has led to that order. */
  async function announce(placed: PlacedOrder) {
    await quietMoment(() => !openings.value)
    // Missing photos are told even if the order is already on screen.
    if (!placed.lacksPhotos && (await isOrderShown(keyOf(placed)))) return
    if (!useAppStore().loginStatus) return // the question would cover the sign-in
    const isConsultation = isVendorConsultation(introData)
    const text = t('ServiceCheckout.PlacedMeanwhile', { name: introData.service_title })
    const wantsToLook = await $confirm({
      confirmTitle: createdSheet(introData, placed).title,
      confirmText: placed.lacksPhotos ? `${text}\n\n${t('ServiceCheckout.PhotosMissing')}` : text,
      confirmButton: t('ServiceCheckout.ViewOrder'),
      cancelButton: t('General.Close'),
    })
    if (!wantsToLook) return
    if (isConsultation) void openPage('consultOrderDetail', { orderId: placed.order.order_id })
    else if (!(await showOrder(keyOf(placed)))) void announce(placed) // as without a network
  }

  function showPlaced(placed: PlacedOrder) {
    // Set before any sheet opens, so that closing the checkout from here on leads to announce.
    untold = placed
    if (placed.matching !== 'none') return awaitMatch(placed)
    orderCreatePopup.value = { ...createdSheet(introData, placed), next: leadOn(placed) }
  }

  async function preparePayment(placed: PlacedOrder) {
    // Three answers are kept apart: a request to pay with, null if nothing is due yet, and
    // undefined if the call failed.
    const request = await whileWaiting(requestPayment(placed)).catch(() => undefined)
    if (!isHere()) return announce(placed)
    if (request) {
      untold = placed
      const next = () => pay(placed, request).catch((error: unknown) => leadToOrder(placed, error))
      orderCreatePopup.value = { ...createdSheet(introData, placed), next }
    } else if (request === null) await showPlaced({ ...placed, isPaidOnline: false })
    else $alert({ alertTitle: '', alertText: t('ServiceCheckout.PaymentBrowserFail') }, () => isHere() && goListPage())
  }

  /** Resolves to whether the buyer goes to the order to add them. */
  async function offerToAddPhotos({ order: { order_id: orderId } }: PlacedOrder) {
    const [title, text] = [t('ServiceCheckout.PhotosMissingTitle'), t('ServiceCheckout.PhotosMissing')]
    // A consultation only gets an alert. False lets handOver go on with the match or the payment.
    if (isVendorConsultation(introData)) {
      await alertAndWait({ alertTitle: title, alertText: t('ServiceCheckout.ConsultationPhotosMissing') })
      return false
    }
    const confirmButton = t('ServiceCheckout.AddPhotos')
    const cancelButton = t('ServiceCheckout.AddPhotosLater')
    const question = { confirmTitle: title, confirmText: text, confirmButton, cancelButton, staysOpen: true }
    if (!(await $confirm(question))) return false
    if (isHere()) serviceScreenClose()
    void openPage('serviceOrderDetail', { orderId }, { query: { edit: 'photos' } })
    return true
  }

  // The photos come first, because a buyer who goes to add them leaves the checkout, and neither
  // the match nor the payment is begun here.
  async function handOver(placed: PlacedOrder) {
    if (placed.lacksPhotos && isHere() && (await offerToAddPhotos(placed))) return
    if (placed.matching === 'started' && isHere()) service.getFirebaseMatchResult(placed.order.order_id)
    // Comes before the check for a user who has left: the host is still asked for the payment, and
    // preparePayment announces the order afterwards.
    if (placed.isPaidOnline) return preparePayment(placed)
    if (!isHere()) return announce(placed)
    await showPlaced(placed)
  }

  function handleOrderCreateClick() {
    if (!useAppStore().onLineType) {
      $disconnectionShowToast()
      // `untold` stays set here, so disposal announces the order.
      return serviceScreenClose() // what then tells of the order can wait for the network
    }
    const sheet = orderCreatePopup.value
    // Must be cleared before `next` runs. That step can close the checkout, and disposal would
    // then announce an order the buyer has just seen.
    untold = undefined
    orderCreatePopup.value = null
    return sheet?.next()
  }

  return reactive({ searchPopupOpen, orderCreatePopup, resultPopup, payResultData, handOver, handleOrderCreateClick })
}
