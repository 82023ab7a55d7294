import { ecRequest } from '../hosts'
import { url, type Id } from '../http'

const { device, open } = ecRequest

export interface CodeDiscountInfo {
  /** The discount on this order; 0 if the order is below the minimum. */
  DiscountAmount: number
  DiscountRule: { DiscountAmount: number; DiscountPercent: number; MinimumConsumptionAmount: number }
  /** 1 a friend's code, 2 a discount code */
  OrderActivityType?: number
}

export interface CodeGift {
  GiftDiscount?: {
    Bonus?: { BonusAmount: number }
    Tickets?: { Id: number; Name: string; Description: string; ValidDueTo: string }[]
  }
  EnterpriseCoin?: { EnterpriseCoinAmount: number }
}

/** The result of redeeming a code: a gift for the member, or a discount on the order. */
export interface CodeValue extends CodeGift {
  NormalDiscount?: CodeDiscountInfo
  RecommendDiscount?: CodeDiscountInfo
}

/** Checks a discount code that is entered at checkout, or receives the gift of a code. */
export const codeDiscountGetIntegrateDiscountCode = (body: { Code: string; ServiceId: Id; NowOrderAmount: number }) =>
  device.post<CodeValue>('/CodeDiscount/GetIntegrateDiscountCode', body)

interface QuotationCode {
  orderId: Id
  quotationId: Id
  postData: { Code: string; NowOrderAmount: number }
}
/** The same for a quotation. */
export const codeDiscountQuotationGetIntegrateDiscountCode = ({ orderId, quotationId, postData }: QuotationCode) =>
  device.post<CodeValue>(url`/CodeDiscount/${orderId}/Quotation/${quotationId}/GetIntegrateDiscountCode`, postData)

/** Redeems a code without an order, for coupons or points. */
export const codeDiscountGetAndExchangeIntegrateDiscountCode = (body: { Code: string }) =>
  device.post<CodeGift>('/CodeDiscount/GetAndExchangeIntegrateDiscountCode', body)

/** Checks a discount code of a buyer without an account. */
export const codeDiscountGuestGetEnterpriseCoinDiscountCode = (body: { Code: string }) =>
  open.post<{ VirtualAmount: number }>('/CodeDiscount/Guest/GetEnterpriseCoinDiscountCode', body, { retryable: true })

export interface TicketRow {
  /** The kind of coupon. */
  Id: number
  /** This coupon in the member's account. */
  TicketInstanceId: number
  Name: string
  Desc: string
  OrderDiscount: number
  ValidDue: string
}
/** The coupons that can be used for an order. */
export const ticketTicketAvailableForService = (body: { ServiceId: Id; OrderAmount: number }) =>
  device.post<TicketRow[]>('/Ticket/TicketAvailableForService', body, { retryable: true })

/** The member's points and coins, and how many can be spent on this order. */
interface UsablePoints {
  PersonalBonus: { BonusSum: number } | null
  PersonalEnterpriseCoin: { Amount: number } | null
  BonusResult: { BonusAmount: number } | null
  EnterpriseCoinResult: { CoinAmount: number } | null
}
export const orderGetOrderMaxBonus = (query: { service_id: Id; order_amount: number }) =>
  device.get<UsablePoints>('/v2/Order/GetOrderMaxBonus', query)
