import { apiRequest } from '../hosts'
import type { Id } from '../http'

const { member } = apiRequest

export interface UnusedTicket {
  TicketId: Id
  TicketInstanceId: Id
  TicketName: string
  TicketType: number
  TicketStartDate: string
  TicketValidDate: string
  SpecialExpiration: string
  DiscountType: { Name: string }
  IsGift: boolean
  Desc: string
}

export interface TicketTransaction {
  TicketType: number
  TicketName: string
  ContractTypeShowName: string
  ContractCreateDate: string
  ContractCloseDate: string
  CloseTypeShowName: string
  ContractGroupJsonData: { orderId?: Id; orderSn?: string; PartnerSourceType?: string; PartnerOrderSn?: string } | null
}

/** A set of coupons that can be bought with points. */
export interface TicketOffer {
  Id: Id
  Name: string
  TicketType: number
  TicketCount: number
  Point: number
  GetLimit: number
  HasIssuanceLimit: boolean
  RemainingCount: number
  Start: string
  Due: string
}

interface OfferDetail {
  Exchange: TicketOffer & { ExchangedQuantity: number }
  Tickets: { Name: string; Description: string; Start: string; Due: string }[]
}

interface TicketInfo {
  ListServiceNameInfo: { ServiceId: Id; TypeParent: Id }[]
}

/** Includes expired coupons. */
export const ticketNotUsedTicket = () => member.get<UnusedTicket[]>('/Ticket/NotUsedTicket')
export const ticketTicketTransactionRecord = () => member.get<TicketTransaction[]>('/Ticket/TicketTransactionRecord')
/** The services that accept a coupon. */
export const ticketGetTicketInfoWithServiceNameInfo = (TicketId: Id) =>
  member.get<TicketInfo[]>('/Ticket/GetTicketInfoWithServiceNameInfo', { TicketId })
export const ticketBonusBuyableTicket = (Offset: number, MaxCount: number) =>
  member.get<{ Exchanges: TicketOffer[] }>('/Ticket/BonusBuyableTicket', { Offset, MaxCount })
export const ticketExchangeDetail = (ExchangeId: Id) =>
  member.get<OfferDetail>('/Ticket/ExchangeDetail', { ExchangeId })
