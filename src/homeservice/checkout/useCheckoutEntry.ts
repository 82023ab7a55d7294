import { onScopeDispose, ref, watch } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { latestOnly } from '@/base/latestOnly'
import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { reportIfBug } from '@/shell/page/reportIfBug'
import type { Failure } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { serviceScreenClose } from '@/shell/router/screens'
import { keepOrderOnExpiry } from '../options/keptOrder'
import type { Checkout } from './checkoutState'
import {
  keepTypedAddress,
  loadChannels,
  loadContactChoices,
  loadHouseholds,
  loadInvoiceDefaults,
  loadPickupFee,
  loadReceiverDefaults,
} from './formLoads'

const succeeds = (work: Promise<unknown>) =>
  work.then(
    () => true,
    (error: unknown) => {
      reportIfBug(error)
      return false
    },
  )

interface EntryHooks {
  /** Runs when the user has signed in from the checkout. If it rejects, the service screen closes. */
  afterSignIn?: () => Promise<unknown>
}

/** Loads what the checkout needs whenever it comes to the front, and keeps its state when it is left. */
export function useCheckoutEntry(checkout: Checkout, { afterSignIn = () => Promise.resolve() }: EntryHooks = {}) {
  const store = useAppStore()
  const failure = ref<Failure | null>(null)
  const supersede = latestOnly()

  /** The discounts are checked once for each entry, not again on a retry: the user may have removed some since. */
  let areDiscountsDue = true
  let hasJustSignedIn = false
  let hasDiscounts = false

  /** Signing in reloads the points, and leaves the other discounts as they were. */
  async function checkDiscounts() {
    const isSignIn = hasJustSignedIn
    areDiscountsDue = hasJustSignedIn = false
    if (isSignIn) await checkout.discounts.afterSignIn()
    if (!isSignIn || !hasDiscounts) await checkout.discounts.start(store.serviceReferral.discount)
    hasDiscounts = true
  }

  /** Resolves to whether the total is known, fees included. */
  async function loadTotal(isCurrent: () => boolean) {
    const results = await Promise.all([loadHouseholds(checkout), loadPickupFee(checkout)].map(succeeds))
    const isKnown = results.every(Boolean)
    if (isKnown && isCurrent() && areDiscountsDue) await checkDiscounts()
    return isKnown
  }

  /**
   * A load that fails stops no other, and only the total is needed for ordering. Ordering waits for all of them, so that
   * no late answer changes the amount or the address after the tap.
   */
  async function fetchData() {
    const isCurrent = supersede()
    checkout.isReady = false
    failure.value = store.onLineType ? null : 'offline'
    if (failure.value) return $disconnectionShowToast()
    const formLoads = [loadReceiverDefaults, loadInvoiceDefaults, loadContactChoices, loadChannels]
    const [hasTotal, ...results] = await Promise.all([
      loadTotal(isCurrent),
      ...formLoads.map((load) => succeeds(load(checkout))),
    ])
    if (!isCurrent()) return
    if (![hasTotal, ...results].every(Boolean)) failure.value = store.onLineType ? 'failed' : 'offline'
    if (!hasTotal) return
    // From now on only the user changes the way of paying.
    checkout.orderTempData.paymentSelect ||= checkout.paymentSelectObject?.PaymentTypeId ?? 0
    checkout.isReady = true
  }

  function enter() {
    if (store.guestPurchase.goCheckoutPageLogin) return checkout.goMemberLogin()
    const { service_title: title, service_id: id } = checkout.introData
    void $firebaseSetCurrentScreen(
      checkout.isPlatformConsultation ? `諮詢預約頁_${title}_${id}` : `預約資訊頁_${title}`,
    )
    areDiscountsDue = true
    void fetchData()
  }

  async function enterAsMember() {
    const isCurrent = supersede()
    hasJustSignedIn = true
    checkout.isReady = false
    checkout.warnings = {}
    const mayOrder = await succeeds(afterSignIn())
    if (!isCurrent()) return
    if (!mayOrder) return serviceScreenClose()
    await succeeds(keepTypedAddress(checkout))
    if (isCurrent()) enter()
  }

  const { isInFront, isCurrent } = usePageEvents({
    pageAfterIn: enter,
    pageBeforeOut() {
      supersede()
      checkout.saveSnapshot()
    },
  })
  onScopeDispose(supersede)
  keepOrderOnExpiry(isCurrent, () => {
    checkout.saveSnapshot()
    return checkout.canClick
  })

  watch(
    () => store.loginPageOpen,
    (isOpen) => {
      if (isOpen || !store.guestPurchase.isCheckoutPageLogin) return
      store.guestPurchase.isCheckoutPageLogin = false
      if (store.loginStatus) void enterAsMember()
      else if (!checkout.isReady) enter()
    },
  )
  watch(
    () => store.onLineType,
    (isOnline) => isOnline && failure.value === 'offline' && isInFront.value && fetchData(),
  )

  return { failure, fetchData }
}
