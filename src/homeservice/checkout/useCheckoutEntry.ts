import { onScopeDispose, ref, watch } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { reportIfBug } from '@/shell/page/reportIfBug'
import type { Failure } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { serviceScreenClose } from '@/shell/router/screens'
import { $getPaymentOption } from '../orderChoices'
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

/** Offers the ways whose minimum the amount reaches. A choice that isn't among them gives way to the first. */
function offerPaymentWays(checkout: Checkout) {
  const ways = $getPaymentOption(checkout.discountPrice, listOf(checkout.introData.PaymentTypeWithPaymentTiming))
  const chosen = ways.find(({ PaymentTypeId }) => PaymentTypeId === checkout.orderTempData.paymentSelect) ?? ways[0]
  checkout.paymentOption = ways
  checkout.orderTempData.paymentSelect = chosen?.PaymentTypeId ?? 0
}

interface EntryHooks {
  /** Runs when the user has signed in from the checkout. If it rejects, the service screen closes. */
  afterSignIn?: () => Promise<unknown>
}

/** Loads what the checkout needs whenever it comes to the front, and keeps its state when it is left. */
export function useCheckoutEntry(checkout: Checkout, { afterSignIn = () => Promise.resolve() }: EntryHooks = {}) {
  const store = useAppStore()
  const { back } = usePageNavigation()
  const failure = ref<Failure | null>(null)
  let latest = 0

  let hasJustSignedIn = false
  let hasDiscounts = false
  /** Signing in reloads the points, and leaves the other discounts as they were. */
  async function checkDiscounts() {
    const isSignIn = hasJustSignedIn
    hasJustSignedIn = false
    if (isSignIn) await checkout.discounts.afterSignIn()
    if (!isSignIn || !hasDiscounts) await checkout.discounts.start(store.serviceReferral.discount)
    hasDiscounts = true
  }

  async function loadTotal(isCurrent: () => boolean) {
    const [hasHouseholds, hasFee] = await Promise.all([loadHouseholds(checkout), loadPickupFee(checkout)].map(succeeds))
    if (!hasHouseholds || !isCurrent()) return false
    if (checkout.isReady) return hasFee
    await checkDiscounts()
    if (!isCurrent()) return false
    offerPaymentWays(checkout)
    checkout.isReady = true
    return hasFee
  }

  /** The loads don't depend on each other: one that fails stops no other. */
  async function fetchData() {
    const run = ++latest
    const isCurrent = () => run === latest
    failure.value = store.onLineType ? null : 'offline'
    if (failure.value) return $disconnectionShowToast()
    const formLoads = [loadReceiverDefaults, loadInvoiceDefaults, loadContactChoices, loadChannels]
    const results = await Promise.all([loadTotal(isCurrent), ...formLoads.map((load) => succeeds(load(checkout)))])
    if (isCurrent() && !results.every(Boolean)) failure.value = store.onLineType ? 'failed' : 'offline'
  }

  function enter() {
    if (store.guestPurchase.goCheckoutPageLogin) return checkout.goMemberLogin()
    const { service_title: title, service_id: id } = checkout.introData
    void $firebaseSetCurrentScreen(
      checkout.isPlatformConsultation ? `諮詢預約頁_${title}_${id}` : `預約資訊頁_${title}`,
    )
    checkout.isReady = false
    void fetchData()
  }

  async function enterAsMember() {
    const run = ++latest
    hasJustSignedIn = true
    checkout.isReady = false
    checkout.warnings = {}
    const mayOrder = await succeeds(afterSignIn())
    if (run !== latest) return
    if (!mayOrder) return serviceScreenClose()
    await succeeds(keepTypedAddress(checkout))
    if (run === latest) enter()
  }

  offerPaymentWays(checkout)

  const { isInFront } = usePageEvents({
    pageAfterIn() {
      checkout.orderTempData.paymentSelect = 0
      offerPaymentWays(checkout)
      enter()
    },
    pageBeforeOut() {
      latest++
      checkout.saveSnapshot()
    },
  })
  onScopeDispose(() => latest++)

  watch(
    () => store.loginPageOpen,
    (isOpen) => {
      if (isOpen || !store.guestPurchase.isCheckoutPageLogin) return
      store.setIsCheckoutPageLogin(false)
      if (store.loginStatus) void enterAsMember()
      else if (!checkout.isReady) enter()
    },
  )
  watch(
    () => store.onLineType,
    (isOnline) => isOnline && failure.value === 'offline' && isInFront.value && fetchData(),
  )

  function serviceBack() {
    checkout.saveUserInput()
    back()
  }
  useBackKey(serviceBack)

  return { failure, fetchData, serviceBack }
}
