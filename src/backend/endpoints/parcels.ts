/*
 * Reads a resident's parcels in three paged lists, unclaimed, received and to be returned, and
 * marks parcels as read. The lists share one query type and one record type, which returned
 * parcels extend with a status. All requests go through `device`.
 */
import { apiRequest } from '../hosts'
import type { Id, Page } from '../http'

const { device } = apiRequest

export interface ParcelRecord {
  SerialNum: Id
  /** The parcel's own id, which smart lockers use. */
  PdId: Id
  PostalId: Id
  TabletId: Id
  TabletNote: string
  P_Name: string
  P_Note: string
  /** Empty unless only the addressee may collect it. */
  Privacy: string
  PrivacyUserId: Id
  PostalImg: string
  /** 0 ordinary, 1 refrigerated, 2 frozen */
  IsRefrigerated: number
  PostalTypeText: string
  PostalLogisticsText: string
  PostalCompanyText: string
  TransportCode: string
  CreateDate: string
  OriginCreateDate: string
  ReceiveDate: string
  ReceviceNote: string
  ReceiveType: string
  /**
   * Two checks are needed before showing a code: the locker itself can be null, and
   * `ReceiveQrCode` can be null or missing in its counter.
   */
  SmartLocker: {
    Id: Id
    Name: string
    Counter: { Id: Id; Name: string; ReceiveQrCode?: { Code: string } | null }
  } | null
  SmartLockerStoreCount: number
}

export interface ReturnedParcel extends ParcelRecord {
  /** 0 waiting, 1 returned, 2 cancelled */
  Status: number
  LogisticsName: string
}

type InCommunity = Page & { ComId: string }

/**
 * `Postals` holds one page, so take the total from `TotalCount`, not from the list's length. The
 * received list comes without a total.
 */
export const postalUnclaimedPostals = (query: InCommunity) =>
  device.get<{ Postals: ParcelRecord[]; TotalCount: number }>('/v4/Postal/UnclaimedPostals', query)
export const postalReceivedPostals = (query: InCommunity) =>
  device.get<{ Postals: ParcelRecord[] }>('/v4/Postal/ReceivedPostals', query)
export const postalReturnPostals = (query: InCommunity) =>
  device.get<{ ReturnPostals: ReturnedParcel[]; UnReturnedCount: number }>('/v4/Postal/ReturnPostals', query)
export const postalMarkPostalAsRead = (body: { ComId: string }) =>
  device.post('/v4/Postal/MarkPostalAsRead', body, { retryable: true })
/** Parcels to be returned, by community. */
export const postalGetPostalReturnTotal = (query: { code: string }) =>
  device.get<{ com_id: string; total: number }[]>('/Postal/getPostalReturnTotal', query)
