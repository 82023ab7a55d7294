import { apiRequest } from '../hosts'
import type { Id } from '../http'

const { device } = apiRequest

/** An item that one household deposits at the management office for another. */
export interface CollectionPaymentRecord {
  SerialNum: Id
  Date: string
  FromName: string
  FromTablet: string
  ToName: string
  ToTablet: string
  /** The type of item; "現金" for cash. */
  C_Dtype: string
  C_Money: number | null
  /** 0 ordinary, 1 refrigerated, 2 frozen */
  C_Type: number
  Community: string
  Note: string
  CollectionImage: string
}

export interface CompletedCollection extends CollectionPaymentRecord {
  /** A: deposited by this household. B: deposited for it. */
  Mode: 'A' | 'B'
  Sdate: string
  Ddate: string
  ReceiveNote: string
}

interface CollectionQuery {
  ComId: string
  MaxCount: number
  PageToken?: string
}

interface Collections<Row> {
  CollectionPayments: Row[]
  TotalCount: number
  /** Empty or absent on the last page. */
  NextPageToken?: string
}

export const collectionDepositedCollectionPaymentsV2 = (query: CollectionQuery) =>
  device.get<Collections<CollectionPaymentRecord>>('/v4/Collection/DepositedCollectionPaymentsV2', query)
export const collectionPendingPickupCollectionPaymentsV2 = (query: CollectionQuery) =>
  device.get<Collections<CollectionPaymentRecord>>('/v4/Collection/PendingPickupCollectionPaymentsV2', query)
export const collectionReceivedCollectionPaymentsV2 = (query: CollectionQuery) =>
  device.get<Collections<CompletedCollection>>('/v4/Collection/ReceivedCollectionPaymentsV2', query)
