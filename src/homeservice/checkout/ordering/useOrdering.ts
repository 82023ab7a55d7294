import { onScopeDispose } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { day } from '@/backend/cache/sent'
import { askHost, LostWrite } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { succeeded } from '@/device/platform'
import { $alert, $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { NotSent } from '@/shell/dialogs/outcomes'
import { sendOnce } from '@/shell/dialogs/sendOnce'
import { tellUntilRead } from '@/shell/dialogs/tellUntilRead'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { reportIfBug } from '@/shell/page/reportIfBug'
import { useAgreement, type Fact } from '@/shell/page/useAgreement'
import { serviceScreenClose } from '@/shell/router/screens'
import { linkTo } from '@/shell/router/views'
import { isStillOrdered } from '../../parts/orderSteps'
import type { Checkout } from '../checkoutState'
import { orderTerms } from '../summary/summaryRows'
import { canMakeAnAppointment, checkItems, hasItems, mayOrder } from './beforeOrdering'
import { createOrder } from './createOrder'
import { reportFailure, reportGuestFailure } from './orderFailures'
import { confirmPlatformConsultationCheckoutData } from './platformConsultation'
import { refreshTotal } from './repairs'
import { t } from './texts'
import { useAfterOrder } from './useAfterOrder'
import { useCheckoutCard } from './useCheckoutCard'
import { goIndexPage } from './waysOut'

/** Everything from the tap on the order button on. `OrderingOverlays` draws its sheets and popups. */
export function useOrdering(checkout: Checkout, validate: () => Promise<boolean>) {
  const store = useAppStore()
  const { cards, setSelectedCard } = useCheckoutCard(checkout)
  let isUnmounted = false
  const isCurrentOrder = () => isStillOrdered(checkout.introData)
  const run = { checkout, cards, isHere: () => !isUnmounted && isCurrentOrder() }
  const afterOrder = useAfterOrder(run)

  const { stillAgreed } = useAgreement({
    async read() {
      const isRead = await succeeded(refreshTotal(checkout))
      if (isRead && hasItems(checkout)) return orderTerms(checkout)
      if (isRead)
        void checkItems(run) // which says so
      else if (run.isHere()) $showToast(t('ServiceCheckout.PriceLoadFail'))
      throw new NotSent()
    },
    facts: (shown) => shown,
  })

  async function checkTerms(shown: Fact[]) {
    await stillAgreed(shown)
    if (!(await validate())) throw new NotSent() // the new price can rule out the chosen way of paying
  }

  let isRunning = false
  let guestPurchaseErrorCount = 0

  onScopeDispose(() => {
    isUnmounted = true
    // A step back would offer the same cart for a second order.
    if (!checkout.canClick && isCurrentOrder()) serviceScreenClose()
  })

  /** `shown` is what the buyer saw at the tap, also when the order is sent again after a refusal. */
  async function placeOrder(shown: Fact[]): Promise<void> {
    void $firebaseLogEvent('預約流程頁面', `button_下一步_預約資訊頁_${checkout.introData.service_title}`)
    // Read at the tap: a default card that loads later hasn't been seen, and must not be charged.
    const { selectedCard } = checkout.creditCardSelector
    if (!(await mayOrder(run))) return
    const { serviceId, introData, isConsultationService } = checkout
    const title = introData.service_title
    const page = linkTo('serviceOrderList', { tab: 1 }) // lists new orders, paid or not
    const newOrder = {
      subject: `new order ${serviceId}`,
      title,
      page,
      check: isConsultationService ? undefined : () => checkTerms(shown),
      spinner: true,
    }
    const notice = { title, text: t('ServiceCheckout.PlacedMeanwhile', { name: title }), page }
    let markAsShown = () => {}
    try {
      const placed = await sendOnce(
        newOrder,
        () => createOrder(checkout, selectedCard),
        (created) => {
          markAsShown = tellUntilRead(notice, day)
          return created
        },
      )
      await afterOrder.handOver(placed)
      markAsShown()
    } catch (error) {
      if (error instanceof NotSent) return
      if (!checkout.canClick) throw error // the order exists
      if (await tellFailure(error)) return placeOrder(shown)
    }
  }

  /** Resolves to whether to send the order again now. */
  async function tellFailure(error: unknown) {
    reportIfBug(error)
    // An order that may exist is worth a word, wherever the user is by now.
    if (!run.isHere() && !(error instanceof LostWrite)) return false
    const ordersAgain = checkout.isGuestPurchase
      ? await reportGuestFailure(error, () => ++guestPurchaseErrorCount, run)
      : await reportFailure(error, run)
    return ordersAgain && run.isHere()
  }

  async function confirmCheckoutData() {
    const shown = orderTerms(checkout)
    if (isRunning || !checkout.canClick || !checkout.isReady) return
    if (!store.onLineType) return $disconnectionShowToast()
    isRunning = true
    try {
      checkout.priceDetailSheetSwitch = false
      if (!(await validate()) || !run.isHere()) return
      if (!checkout.isPlatformConsultation) return await placeOrder(shown)
      void $firebaseLogEvent('平台諮詢', `button_確認詢問_${checkout.introData.service_title}`)
      await confirmPlatformConsultationCheckoutData(run)
    } finally {
      isRunning = false
    }
  }

  /** For a member who has just signed in here. */
  async function checkCanOrderConsultationService() {
    const ignore = () => undefined
    await askHost(whileWaiting(canMakeAnAppointment(checkout)), {
      yes: ignore,
      no: tellOfConsultation,
      unknown: ignore,
    })
  }

  function tellOfConsultation() {
    if (!run.isHere()) return
    const alert = {
      alertTitle: t('ServiceCheckout.CheckConsultationOrderExistTitle'),
      alertText: t('ServiceCheckout.CheckConsultationOrderExistText'),
      confirmButton: t('ServiceCheckout.CheckConsultationOrderExistConfirm'),
    }
    $alert(alert, () => run.isHere() && goIndexPage())
  }

  return { cards, setSelectedCard, afterOrder, confirmCheckoutData, checkCanOrderConsultationService }
}

export type Ordering = ReturnType<typeof useOrdering>
