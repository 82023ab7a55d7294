import { apiRequest } from '../hosts'
import type { Id } from '../http'
import { useAppStore } from '../store/appStore'
import type { BonusInfo } from '../store/session'

const { member } = apiRequest

/** Null or empty when the member has no records. */
export interface TimeInterval {
  LatestBonusTime: string | null
  OldestBonusTime: string | null
}

export interface BonusRecord {
  CreateDate: string
  Value: number
  JsonData?: { Title: string; SubTitle: string | null; Disable: boolean } | null
  /** Type 1 is a regular end; any other means that the order was cancelled. */
  ContractGroupClosed?: { ContractGroupClosedTypeId: number } | null
}

export interface CoinRecord {
  Title: string
  Summary: string | null
  CreateAt: string
  AmountChanges: number
  IsCancel: boolean
}

/** A service that is discounted in a community. */
export interface DiscountedService {
  Id: Id
  Sort: number
  ImageUrl: string
  ServiceName: string
  Subtitle: string
  OriginalPrice: number
  DiscountedPrice?: number | string | null
  /** The tap target, in the format of `Reaction.Path`. */
  JumpUrl: string | null
  GaCgy: string
  GaCgyTitle: string | null
}

/** Loads the member's points and their expiry dates, and updates the store. */
export async function bonusBonusValidityPeriod() {
  const answer = await member.get<BonusInfo>('/Bonus/BonusValidityPeriod')
  useAppStore().bonusInfo = answer.Data
  return answer
}

export const bonusGetBonusTimeInterval = () => member.get<TimeInterval>('/Bonus/GetBonus/TimeInterval')
/** The points that the member has received. */
export const bonusGetBonusRecords = (startTime: string, endTime: string) =>
  member.get<{ Bonuses: BonusRecord[] | null }>('/Bonus/GetBonus/Records', { startTime, endTime })
export const bonusUseBonusTimeInterval = () => member.get<TimeInterval>('/Bonus/UseBonus/TimeInterval')
/** The points that the member has spent. */
export const bonusUseBonusRecords = (startTime: string, endTime: string) =>
  member.get<{ Bonuses: BonusRecord[] | null }>('/Bonus/UseBonus/Records', { startTime, endTime })

export const bonusEnterpriseCoin = () =>
  member.get<{ HadEnterpriseCoin: boolean; Amount: number }>('/v3.37/Bonus/EnterpriseCoin')
export const bonusEnterpriseCoinTimeInterval = () =>
  member.get<TimeInterval>('/v3.37/Bonus/EnterpriseCoin/TimeInterval')
export const bonusEnterpriseCoinRecords = (start: string, end: string) =>
  member.get<{ Records: CoinRecord[] | null }>('/v3.37/Bonus/EnterpriseCoin/Records', { start, end })

export const bonusDiscountGetList = (CommunityId?: string) =>
  member.get<{ Items: DiscountedService[] }>(
    '/v4.0/BonusDiscount/GetList',
    { CommunityId },
    { headers: { Accept: 'application/json' } },
  )
/** Buys coupons with points. */
export const bonusBuyTicket = (body: { ExchangeId: Id; Quantity: number }) => member.post('/Bonus/BuyTicket', body)
