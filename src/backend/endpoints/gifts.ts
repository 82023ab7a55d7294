import { apiRequest } from '../hosts'
import type { Id } from '../http'

const { member, open } = apiRequest

/** `GiftTypeId` is 1 for coupons, 2 for points. */
export interface OfficialGift {
  Name: string
  GiftTypeId: number
  GiftTicketMode: { Id: number } | null
  ListTicket: { Id: Id; ValidStart: string; ValidDue: string }[] | null
}

export interface ReceivedGift {
  GiftType: { Id: number }
  ListTicket: { Id: Id; Name: string; Desc: string; ValidDue: string }[] | null
  GiftBonus: number
}

/** Returns an array with one gift. */
export const giftGetOfficialGiftByGUID = (Guid: string) =>
  open.get<OfficialGift[]>('/Gift/GetOfficialGiftByGUID', { Guid })
export const giftExchangeOfficialGift = (body: { Guid: string; ListTicketId: Id[] }) =>
  member.post<ReceivedGift[]>('/Gift/ExchangeOfficialGift', body)
/** For the gift of the member upgrade, which is given once. */
export const giftExchangeOfficialGiftAndUpdateReceivedGift = (body: { guid: string; listTicketId: Id[] }) =>
  member.post('/Gift/ExchangeOfficialGiftAndUpdateReceivedGift', body)
