import { computed, reactive, ref, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $cloneDeep } from '@/base/data'
import { reportIfBug } from '@/shell/page/reportIfBug'
import { createCodeEntry, referralCodeLength } from './codeEntry'
import { emptyCodeBox, enterpriseCoinsIn, noCode, type DiscountSnapshot, type ServiceCouponData } from './couponData'
import { affordable, checkCoupon, checkPoints, loadCoupons } from './discountChecks'
import { useDiscountContext, type DiscountHost } from './discountContext'
import { t } from './texts'

/**
 * The discount engine. Call `start` once the total stands; from then on it keeps code, coupon and points
 * valid when the total changes. Its operations run one after another and never reject. `DiscountArea` draws it.
 */
export function useDiscounts(host: DiscountHost) {
  const context = useDiscountContext(host)
  const { state, data, isMember } = context
  const { applyTypedCode, applyKnownCode, checkCoinCodes } = createCodeEntry(context)
  const isShown = () => host.isShown?.() ?? true

  let queue = Promise.resolve()
  const running = ref(0)
  /** Before the first check has ended, nobody knows whether the member has points. */
  const hasChecked = ref(false)
  /** The first price stands, as points count only once they are switched on. */
  const isPriced = ref(false)
  async function run(work?: () => Promise<unknown>) {
    try {
      if (!isShown() || context.isGone()) return
      await work?.()
      // What the points may cover follows from what the other discounts leave, whoever has changed those.
      while (hasStarted && context.pointsFor !== context.afterCoupon()) await checkPoints(context)
    } catch (error) {
      reportIfBug(error)
    } finally {
      running.value--
      hasChecked.value = true
    }
  }
  function inTurn(work?: () => Promise<unknown>) {
    running.value++
    return (queue = queue.then(() => run(work)))
  }

  /** The total that the discounts were last checked against; null once it has changed. */
  let checkedTotal: number | null = null
  let hasStarted = false

  const appliedCode = () => (data().discount.state ? data().discount.input : '')

  /** Applies a link's code or looks the applied one up again, chooses a coupon and loads the points. */
  const start = (linkCode: string | null = '') =>
    inTurn(async () => {
      const code = appliedCode()
      const isTotalChanged = checkedTotal !== host.priceTotal()
      checkedTotal = host.priceTotal()
      hasStarted = true
      if (code && isTotalChanged) await applyKnownCode(code)
      if (!code && linkCode && linkCode.length <= referralCodeLength) await applyKnownCode(linkCode)
      await checkCoupon(context)
      isPriced.value = true
      await checkPoints(context)
    })

  /** Unlike an entry, this doesn't bring back a code or a coupon that the buyer removed. */
  async function checkApplied() {
    const isSameTotal = checkedTotal === host.priceTotal()
    checkedTotal = host.priceTotal()
    if (appliedCode()) await applyKnownCode(appliedCode(), { isSameTotal })
    if (data().ticket.state) await checkCoupon(context)
    if (data().bonus.state === 'used') await checkPoints(context)
  }

  function followTotal() {
    if (!hasStarted) return
    checkedTotal = null
    void inTurn(async () => checkedTotal === null && checkApplied())
  }
  // Synchronous, so that `settled` always covers the latest total.
  watch(host.priceTotal, followTotal, { flush: 'sync' })

  // `run` fits the points to it, unless it is at work and does so anyway.
  watch(context.afterCoupon, () => void (hasStarted && !running.value && inTurn()), { flush: 'sync' })

  /** Resolves when no check is under way and its message has been read. */
  async function settled() {
    for (let awaited; awaited !== queue; await context.alertClosed) await (awaited = queue)
  }

  const isApplying = ref(false)
  async function confirmCode() {
    if (isApplying.value) return
    isApplying.value = true
    await inTurn(applyTypedCode)
    isApplying.value = false
  }

  /** Why the code in the box can't be used. It shows there. */
  const codeRefusal = computed(() => (state.discountCode.validation ? '' : state.discountCode.showText))

  const reloadPoints = () => inTurn(() => checkPoints(context))

  return reactive({
    state,
    serviceCouponData: computed(data),
    amounts: computed(context.amounts),
    enterpriseCoins: computed(() => enterpriseCoinsIn(data(), host.serviceTypeId())),
    priceTotal: computed(host.priceTotal),
    /** The amount that coupons are measured against. */
    orderAmount: computed(context.afterCode),
    hasPromotion: computed(host.hasPromotion),
    promotions: computed(host.promotions),
    allowsCoupons: computed(context.allowsCoupons),
    isApplying,
    isBusy: computed(() => running.value > 0),
    hasChecked,
    isPriced,
    codeRefusal,
    /** The buyer typed a code but didn't apply it. */
    hasUnconfirmedCode: computed(() => state.discountCode.input !== '' && !data().discount.state && !codeRefusal.value),
    calls: host.calls,

    start,
    /** Reads what each discount takes off by now: it can shrink, or be spent on another phone. Wait for `settled`. */
    recheck: () => void (hasStarted && inTurn(checkApplied)),
    snapshot: (): DiscountSnapshot =>
      $cloneDeep({
        serviceCouponData: data(),
        discountCode: state.discountCode,
        priceTotal: running.value ? null : checkedTotal,
      }),
    restore({ serviceCouponData, discountCode, priceTotal }: DiscountSnapshot) {
      state.serviceCouponData = $cloneDeep(serviceCouponData)
      state.discountCode = { ...emptyCodeBox(), input: discountCode.input }
      checkedTotal = priceTotal
      hasStarted = false
    },

    confirmCode,
    reloadPoints,

    /** A guest's coins don't pass to the member. */
    afterSignIn() {
      const point = { CanUseBonusAmount: 0, CanUseEnterpriseAmount: 0 }
      data().bonus = { state: 'empty', point, enterpriseCodes: [] }
      return reloadPoints()
    },

    /** Wait for it before the discounts go into an order. */
    settled,

    /** Whether the member has chosen no coupon although one would fit; false if that can't be loaded. */
    async hasUnusedCoupon() {
      if (!isShown() || !isMember() || data().ticket.state) return false
      const list = await loadCoupons(context).catch(() => null)
      return affordable(list ?? [], context.afterCode()).length > 0
    },

    openCouponPopup() {
      if (isMember()) state.serviceCouponPopupSwitch = true
      else void context.offerSignIn(t('ServiceCheckout.TicketLoginCheck'))
    },

    selectCoupon(ticket: ServiceCouponData['ticket']) {
      data().ticket = ticket
      state.serviceCouponPopupSwitch = false
    },
    removeCoupon: () => void (data().ticket.state = 0),
    removeCode: () => void (data().discount = noCode()),
    /** They can be switched on again, as far as the host still allows it. */
    dropPoints() {
      if (data().bonus.state === 'used') data().bonus.state = 'notuse'
      return reloadPoints()
    },
    /** Resolves to the coin codes of a guest that the host no longer takes. They leave the order. */
    async dropUsedCoinCodes() {
      let dropped: string[] = []
      await inTurn(async () => (dropped = await checkCoinCodes()))
      return dropped
    },

    switchPoints(isOn: boolean) {
      void $firebaseLogEvent('使用優惠頁', isOn ? 'button_使用Mobbo幣' : 'button_取消Mobbo幣')
      data().bonus.state = isOn ? 'used' : 'notuse'
    },
  })
}

export type Discounts = ReturnType<typeof useDiscounts>
