import { apiRequest } from '../hosts'
import type { Id } from '../http'

const { member } = apiRequest

// Coupons, which the back end calls tickets.

/** "Service" for home services; other kinds exist. */
type TicketType = string

export interface UnusedTicket {
  TicketId: Id
  TicketInstanceId: Id
  TicketName: string
  TicketType: TicketType
  TicketStartDate: string
  TicketValidDate: string
  /** When the coupon was withdrawn, if it was. */
  SpecialExpiration?: string | null
  DiscountType?: { Name: string } | null
  IsGift: boolean
  Desc: string
}

export interface TicketTransaction {
  TicketType: TicketType
  TicketName: string
  ContractTypeShowName: string
  ContractCreateDate: string
  ContractCloseDate?: string | null
  CloseTypeShowName?: string | null
  /** The order. `PartnerSourceType` 2 is the taxi partner. */
  ContractGroupJsonData?: {
    orderId?: Id
    orderSn?: string
    PartnerSourceType?: Id
    PartnerOrderSn?: string
  } | null
}

/** A set of coupons that can be bought with points. */
export interface TicketOffer {
  Id: Id
  Name: string
  TicketType: TicketType
  TicketCount: number
  Point: number
  GetLimit: number
  HasIssuanceLimit: boolean
  RemainingCount: number
  Start: string
  Due: string
}

export interface OfferedTicket {
  Name: string
  Description: string
  Start: string
  Due: string
}

export interface OfferDetail {
  Exchange: TicketOffer & { ExchangedQuantity: number }
  Tickets: OfferedTicket[]
}

interface TicketInfo {
  ListServiceNameInfo: { ServiceId: Id; TypeParent: Id }[] | null
}

/** Includes expired coupons. */
export const ticketNotUsedTicket = () => member.get<UnusedTicket[]>('/Ticket/NotUsedTicket')
export const ticketTicketTransactionRecord = () => member.get<TicketTransaction[]>('/Ticket/TicketTransactionRecord')
/** The services that accept a coupon. */
export const ticketGetTicketInfoWithServiceNameInfo = (TicketId: Id) =>
  member.get<TicketInfo[]>('/Ticket/GetTicketInfoWithServiceNameInfo', { TicketId })
export const ticketBonusBuyableTicket = (Offset: number, MaxCount: number) =>
  member.get<{ Exchanges: TicketOffer[] | null }>('/Ticket/BonusBuyableTicket', { Offset, MaxCount })
export const ticketExchangeDetail = (ExchangeId: Id) =>
  member.get<OfferDetail>('/Ticket/ExchangeDetail', { ExchangeId })
