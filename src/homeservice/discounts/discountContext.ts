import { onScopeDispose, reactive } from 'vue'
import type { Id } from '@/backend/http'
import type { Promotion } from '@/backend/records/services'
import { useAppStore } from '@/backend/store/appStore'
import { $confirm } from '@/shell/dialogs/dialogs'
import type { Discount } from '../parts/money'
import { discountAmounts, emptyDiscountState, takesEnterpriseCoins } from './couponData'
import type { DiscountCalls } from './discountCalls'
import { t } from './texts'

/** What the discount engine needs from its page: the checkout, or a quotation. */
export interface DiscountHost {
  calls: DiscountCalls
  /** The order amount after promotions. */
  priceTotal: () => number
  serviceTypeId: () => Id
  hasPromotion: () => boolean
  /** The promotions that take something off. */
  promotions: () => (Promotion & Discount)[]
  /** While false, nothing is looked up: consultations and quoted services take no discounts when they are ordered. */
  isShown?: () => boolean
  isPhoneValidate: () => boolean
  /** The service accepts the enterprise coins of a guest's code. */
  canUseEnterpriseCoin?: () => boolean
  scrollToArea: () => void
  goMemberLogin?: () => unknown
}

/** Ends an operation whose page has gone, or whose member has signed out, while it waited. */
export class Abandoned extends Error {}

/** What the code, coupon and points operations share. */
export function useDiscountContext(host: DiscountHost) {
  const store = useAppStore()
  let isGone = false
  onScopeDispose(() => (isGone = true), true)

  const state = reactive(emptyDiscountState())
  const data = () => state.serviceCouponData
  const amounts = () => discountAmounts(host.priceTotal(), data())
  const afterCode = () => host.priceTotal() - amounts().codeDiscountAmount

  /** Settles like `work`, unless its result is no longer wanted. */
  function wanted<T>(work: Promise<T>) {
    const wasMember = store.loginStatus
    return work.finally(() => {
      if (isGone || (wasMember && !store.loginStatus)) throw new Abandoned()
    })
  }

  const ask = (confirmText: string) => wanted($confirm(confirmText))

  async function offerSignIn(confirmText: string) {
    const confirmButton = t('ServiceCheckout.TicketLoginCheckConfirm')
    const cancelButton = t('ServiceCheckout.TicketLoginCheckCancel')
    if ((await $confirm({ confirmText, confirmButton, cancelButton })) && !isGone) await host.goMemberLogin?.()
  }

  return {
    host,
    state,
    data,
    amounts,
    afterCode,
    afterCoupon: () => Math.max(0, afterCode() - amounts().ticketAmount),
    isMember: () => store.loginStatus,
    /** Other orders are sent without coins, so they mustn't lower the total either. */
    takesGuestCoins: () => Boolean(host.canUseEnterpriseCoin?.()) && takesEnterpriseCoins(host.serviceTypeId()),
    /** A promotion that takes something off can rule out coupons. */
    allowsCoupons: () => host.promotions().every(({ IsCombineDiscountTicket }) => IsCombineDiscountTicket),
    isGone: () => isGone,
    /** The amount that the points were last read for. */
    pointsFor: null as number | null,
    /** Settles when the last alert about a code has been read. */
    alertClosed: Promise.resolve(true),
    wanted,
    ask,
    offerSignIn,
  }
}

export type DiscountContext = ReturnType<typeof useDiscountContext>

/** For `catch`: turns a failed request into null. */
export function nullUnlessAbandoned(error: unknown) {
  if (error instanceof Abandoned) throw error
  return null
}
