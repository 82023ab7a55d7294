import { sum } from '@/base/data'
import type { CodeDiscountInfo, TicketRow } from '@/backend/endpoints/discounts'
import type { Id } from '@/backend/http'
import type { OrderDiscounts } from '@/backend/records/orderRequest'

// The discounts that a buyer chose: one code, one coupon and the points, taken off in this order.

export interface ServiceCouponData {
  discount: {
    /** Whether a code is applied. */
    state: boolean
    detail: CodeDiscountInfo | null
    /** The code that `detail` came from. */
    input: string
  }
  ticket: {
    /** The `TicketInstanceId` of the chosen coupon; 0 for none. */
    state: number
    list: TicketRow[] | null
    /** The row that was chosen last. It counts only while `state` names it. */
    detail?: TicketRow | null
  }
  bonus: {
    /** "empty": the member has no points. "disable": none of them can be used on this order. */
    state: 'empty' | 'notuse' | 'used' | 'disable'
    isLoading?: boolean
    /** The last load failed, so `state` may be out of date. */
    hasFailed?: boolean
    point: {
      CanUseBonusAmount: number
      CanUseEnterpriseAmount: number
      /** A guest's coins before they were capped at the order amount. */
      OriginEnterpriseCoinResult?: number
    }
    /** The enterprise-coin codes that a guest entered. */
    enterpriseCodes: string[]
  }
}

export interface DiscountState {
  serviceCouponData: ServiceCouponData
  /** The code box: its text, and whether it shows as valid or with the error `showText`. */
  discountCode: { input: string; validation: boolean; showText: string }
  serviceCouponPopupSwitch: boolean
}

/** What a page keeps while the buyer is on another one. */
export interface DiscountSnapshot extends Pick<DiscountState, 'serviceCouponData' | 'discountCode'> {
  /** The total that the discounts hold for; null if a check was still under way. */
  priceTotal: number | null
}

export const noCode = () => ({ state: false, detail: null, input: '' })

export const emptyCodeBox = () => ({ input: '', validation: true, showText: '' })

const emptyCouponData = (): ServiceCouponData => ({
  discount: noCode(),
  ticket: { state: 0, list: null },
  bonus: { state: 'empty', point: { CanUseBonusAmount: 0, CanUseEnterpriseAmount: 0 }, enterpriseCodes: [] },
})

export const emptyDiscountState = (): DiscountState => ({
  serviceCouponData: emptyCouponData(),
  discountCode: emptyCodeBox(),
  serviceCouponPopupSwitch: false,
})

/** The values of `OrderActivityType`. */
export const codeKind = { referral: 1, discount: 2 } as const

export const chosenCoupon = ({ state, list }: ServiceCouponData['ticket']) =>
  list?.find(({ TicketInstanceId }) => String(TicketInstanceId) === String(state))

const positive = (amount?: number) => Math.max(0, sum([amount]))

/** What each discount takes off `priceTotal`, and the amount to pay, which is never negative. */
export function discountAmounts(priceTotal: number, { discount, ticket, bonus }: ServiceCouponData) {
  const codeDiscountAmount = discount.state ? positive(discount.detail?.DiscountAmount) : 0
  const ticketAmount = positive(chosenCoupon(ticket)?.OrderDiscount)
  const canUseBonusAmount = positive(sum([bonus.point.CanUseBonusAmount, bonus.point.CanUseEnterpriseAmount]))
  const bonusAmount = bonus.state === 'used' ? canUseBonusAmount : 0
  const discountPrice = positive(priceTotal - codeDiscountAmount - ticketAmount - bonusAmount)
  return { codeDiscountAmount, ticketAmount, canUseBonusAmount, bonusAmount, discountPrice }
}

const enterpriseCoinServiceTypes = [158, 227, 130]

export const takesEnterpriseCoins = (serviceTypeId: Id) => enterpriseCoinServiceTypes.includes(Number(serviceTypeId))

/** How many of the usable points are enterprise coins; 0 for a service type that takes none. */
export const enterpriseCoinsIn = ({ bonus }: ServiceCouponData, serviceTypeId: Id) =>
  takesEnterpriseCoins(serviceTypeId) ? positive(bonus.point.CanUseEnterpriseAmount) : 0

/** The discount fields of an order request. */
export function discountFields(data: ServiceCouponData, serviceTypeId: Id): Required<OrderDiscounts> {
  const { discount, ticket, bonus } = data
  const usesPoints = bonus.state === 'used'
  return {
    DiscountCode: discount.state ? discount.input : '',
    TicketInstanceId: ticket.state > 0 ? ticket.state : null,
    BonusUsed: usesPoints ? bonus.point.CanUseBonusAmount : null,
    EnterPriseCoinUsed: (usesPoints && enterpriseCoinsIn(data, serviceTypeId)) || null,
  }
}

export const guestEnterpriseCodes = ({ bonus }: ServiceCouponData) =>
  bonus.state === 'used' ? bonus.enterpriseCodes : []
