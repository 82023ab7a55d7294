/*
 * Gives the discount checks one interface over two sets of endpoints, one for ordering a service
 * directly and one for accepting a quotation. Each factory binds the ids once, so callers pass
 * only a code or an amount, and both turn their answers into the same rows and point counts.
 */
import { listOf } from '@/base/data'
import {
  codeDiscountGetIntegrateDiscountCode,
  codeDiscountQuotationGetIntegrateDiscountCode,
  orderGetOrderMaxBonus,
  ticketTicketAvailableForService,
  type CodeValue,
  type TicketRow,
} from '@/backend/endpoints/discounts'
import { orderQuotationCanUseBonus, orderQuotationCanUseTickets } from '@/backend/endpoints/quotations'
import { dataOf, listFrom, type Id } from '@/backend/http'
import { takesEnterpriseCoins } from './couponData'

/**
 * `hasPoints` is separate from the amounts because 0 usable points can mean that the member has
 * none or that this order takes none.
 */
export interface UsablePoints {
  /** The member has points or coins, whether or not this order can use them. */
  hasPoints: boolean
  CanUseBonusAmount: number
  CanUseEnterpriseAmount: number
}

/** The three lookups of the discount engine. Each takes the amount that the discounts before it leave. */
export interface DiscountCalls {
  /**
   * For a total of 1000 with a code worth 100 and a coupon worth 50, `code` gets 1000, `coupons`
   * 900 and `points` 850.
   */
  code: (code: string, amount: number) => Promise<CodeValue | null>
  coupons: (amount: number) => Promise<TicketRow[]>
  points: (amount: number) => Promise<UsablePoints>
}

export const orderDiscountCalls = (ServiceId: Id, serviceTypeId: Id): DiscountCalls => ({
  // `Data` is passed on as it is, so a `null` answer reaches the caller, which has to allow for
  // it.
  code: async (Code, NowOrderAmount) =>
    (await codeDiscountGetIntegrateDiscountCode({ Code, ServiceId, NowOrderAmount })).Data,

  coupons: async (OrderAmount) => listFrom(await ticketTicketAvailableForService({ ServiceId, OrderAmount })),

  async points(order_amount) {
    const points = dataOf(await orderGetOrderMaxBonus({ service_id: ServiceId, order_amount }))
    return {
      hasPoints: (points.PersonalBonus?.BonusSum ?? 0) > 0 || (points.PersonalEnterpriseCoin?.Amount ?? 0) > 0,
      CanUseBonusAmount: points.BonusResult?.BonusAmount ?? 0,
      // An order of any other type is sent without coins, so they mustn't lower its total either.
      CanUseEnterpriseAmount: takesEnterpriseCoins(serviceTypeId) ? (points.EnterpriseCoinResult?.CoinAmount ?? 0) : 0,
    }
  },
})

export const quotationDiscountCalls = (orderId: Id, quotationId: Id): DiscountCalls => {
  const quoted = (OrderAmount: number) => ({ OrderId: orderId, QuotationId: quotationId, OrderAmount })
  return {
    async code(Code, NowOrderAmount) {
      const postData = { Code, NowOrderAmount }
      return (await codeDiscountQuotationGetIntegrateDiscountCode({ orderId, quotationId, postData })).Data
    },

    async coupons(amount) {
      const answer = (await orderQuotationCanUseTickets(quoted(amount))).Data
      // Renames the quotation's fields to those of `TicketRow`, so that choosing a coupon works
      // the same for both sources. A missing answer gives an empty list.
      return listOf(answer?.Tickets).map((ticket) => ({
        Id: ticket.TicketId,
        TicketInstanceId: ticket.TicketInstanceId,
        Name: ticket.Name,
        Desc: ticket.Description,
        OrderDiscount: ticket.Discount,
        ValidDue: ticket.ValidDueAt,
      }))
    },

    async points(amount) {
      const points = dataOf(await orderQuotationCanUseBonus(quoted(amount)))
      // `hasPoints` looks at what the customer owns, the two amounts at what this quotation can
      // use; a missing amount counts as 0.
      return {
        hasPoints: points.CustomerBonusAmount > 0 || points.CustomerEnterpriseCoinAmount > 0,
        CanUseBonusAmount: points.CanUseBonusAmount || 0,
        CanUseEnterpriseAmount: points.CanUseEnterpriseAmount || 0,
      }
    },
  }
}
