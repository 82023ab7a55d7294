/*
 * Covers the member's decision on a quotation for an order. The last quotation is read first,
 * because its id is needed by the other calls here. Two lookups then tell which points, coins and
 * tickets can be used for a given order amount, and the quotation is finally accepted with those
 * choices or rejected with a reason.
 */
import { ecRequest } from '../hosts'
import { url, type Id } from '../http'
import type { Quotation } from '../records/orders'

const { device } = ecRequest

export const orderQuotationLast = ({ orderId }: { orderId: Id }) =>
  device.get<Quotation>(url`/v2/Order/${orderId}/Quotation/Last`)

/**
 * The two ids only fill the path; `postData` alone is sent as the body.
 */
interface Reply<Body> {
  orderId: Id
  quotationId: Id
  postData: Body
}

interface Acceptance {
  DiscountCode: string
  /**
   * Matches `TicketInstanceId` of a `Ticket`, not its `TicketId`; null when no ticket is used.
   */
  TicketInstanceId: number | null
  UseBonusAndEnterpriseCoin: boolean
  Note: string
}
export const orderQuotationAccept = ({ orderId, quotationId, postData }: Reply<Acceptance>) =>
  device.post(url`/v2/Order/${orderId}/Quotation/${quotationId}/Accept`, postData)

export const orderQuotationReject = ({ orderId, quotationId, postData }: Reply<{ Reason: string }>) =>
  device.post(url`/v2/Order/${orderId}/Quotation/${quotationId}/Reject`, postData)

/**
 * Passed on whole as the query, so both ids are sent twice: in the path and beside `OrderAmount`.
 */
interface QuotedAmount {
  OrderId: Id
  QuotationId: Id
  OrderAmount: number
}

/** The member's points and coins, and how many can be spent on the quotation. */
interface UsablePoints {
  CustomerBonusAmount: number
  CustomerEnterpriseCoinAmount: number
  CanUseBonusAmount: number
  CanUseEnterpriseAmount: number
}
export const orderQuotationCanUseBonus = (query: QuotedAmount) =>
  device.get<UsablePoints>(url`/v2/Order/${query.OrderId}/Quotation/${query.QuotationId}/CanUseBonus`, query)

interface Ticket {
  TicketId: number
  TicketInstanceId: number
  Name: string
  Discount: number
  Description: string
  ValidDueAt: string
}
export const orderQuotationCanUseTickets = (query: QuotedAmount) =>
  device.get<{ Tickets: Ticket[] }>(url`/v2/Order/${query.OrderId}/Quotation/${query.QuotationId}/CanUseTickets`, query)
