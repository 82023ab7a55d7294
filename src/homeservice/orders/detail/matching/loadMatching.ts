import { listOf } from '@/base/data'
import { timeOf } from '@/base/dates'
import { orderSendJobOrderMatchResult, vendorInfoRequest } from '@/backend/endpoints/vendors'
import { dataOf, isRefusal } from '@/backend/http'
import { clockError } from '@/backend/session/membership'
import { matchStatuses } from '../../../matching'
import { orderFacts } from '../orderFacts'
import type { OrderHead } from '../records'
import { confirmedSlides, resultSlides, type VendorSlide } from './slides'

export interface MatchRecords {
  /** One of `matchStatuses`; null for an order that isn't being matched. */
  matchStatus: number | null
  /** 2 if nobody is free at the requested time, and the results are at other times. */
  matchType: number | null
  /** How many more times the member may ask for other results. */
  remainingTimes: number
  /** Until when the member may choose, by the phone's clock; 0 without results. */
  expiresAt: number
  vendorInfo: VendorSlide[]
}

/** Somebody was found, but the results couldn't be read. */
export const isUnread = ({ matchStatus, vendorInfo }: MatchRecords) =>
  matchStatus === matchStatuses.found && !vendorInfo.length

export const noMatching: MatchRecords = {
  matchStatus: null,
  matchType: null,
  remainingTimes: 0,
  expiresAt: 0,
  vendorInfo: [],
}

const profilesOf = async (ids: number[]) =>
  ids.length ? dataOf(await vendorInfoRequest({ AuthorizationSupplierIds: ids })) : {}

async function readResults(OrderId: string): Promise<MatchRecords> {
  const { RemainingTimes, ExpiredAt, MatchResults } = dataOf(await orderSendJobOrderMatchResult({ OrderId }))
  const results = listOf(MatchResults)
  if (RemainingTimes === null || !results.length) return { ...noMatching, matchStatus: matchStatuses.nobody }
  const vendors = results.flatMap(({ Venders }) => listOf(Venders).map(({ Id }) => Id))
  return {
    matchStatus: matchStatuses.found,
    matchType: results[0]?.MatchType.Id ?? null,
    remainingTimes: RemainingTimes,
    expiresAt: timeOf(ExpiredAt) + clockError(),
    vendorInfo: resultSlides(results, await profilesOf([...new Set(vendors)])),
  }
}

/** Without an answer, nobody knows whether somebody was found. */
export const getMatchResult = (orderId: string) =>
  readResults(orderId).catch((error: unknown): MatchRecords => {
    if (!isRefusal(error)) throw error
    return { ...noMatching, matchStatus: matchStatuses.nobody }
  })

async function loadResults({ orderId, orderDetailData: { CustomerOrders } }: OrderHead): Promise<MatchRecords> {
  const matchStatus = CustomerOrders.MatchStatus?.Id || matchStatuses.nobody
  const withoutResults = { ...noMatching, matchStatus }
  return matchStatus === matchStatuses.found ? getMatchResult(orderId).catch(() => withoutResults) : withoutResults
}

async function loadVendors({ orderDetailData: { CustomerOrders } }: OrderHead): Promise<MatchRecords> {
  const ids = listOf(CustomerOrders.AuthorizationSupplierIds)
  const profiles = await profilesOf(ids).catch(() => null) // the times of their visits show without them
  return { ...noMatching, vendorInfo: confirmedSlides(listOf(CustomerOrders.ScheduleServiceTime), profiles) }
}

/** The results among which the member may choose, or the staff who will come. */
export function loadMatching(order: OrderHead) {
  const { canShowMatchStatus, canShowVendorCard } = orderFacts(order)
  if (canShowVendorCard) return loadVendors(order)
  return canShowMatchStatus ? loadResults(order) : noMatching
}
