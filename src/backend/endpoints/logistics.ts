/*
 * Thin wrappers around back-end requests for sending parcels and for laundry orders. Each function
 * fixes a path, passes its query or body on, types the response and hands back what the request
 * helper returns; nothing is checked or stored here. For parcels the path runs from item codes and
 * a pick-up request to the pick-up status, the order's parcels and the progress of a single
 * parcel. The early calls take an order id, the last one an `OrderContactId`.
 */
import { ecRequest } from '../hosts'
import type { Id } from '../http'

/**
 * Both take the path first, then the query for `get` or the body for `post`, and for `post` the
 * options third.
 */
const { device, open } = ecRequest

// Parcel delivery, by two carriers. The first carrier's endpoints serve both unless the second has its own.

export interface PackageKind {
  Code: string
  Description: string
  IsValid: boolean
}
/**
 * A read sent as a POST without a body: `undefined` holds the body's place so that the options
 * stay third.
 */
export const orderGetKTJItemCode = () =>
  device.post<PackageKind[]>('/v2/Order/GetKTJItemCode', undefined, { retryable: true })
export const orderGetTCatItemCode = () =>
  device.post<PackageKind[]>('/v2/Order/GetTCatItemCode', undefined, { retryable: true })

/** Fails while the carrier's system is unreachable. */
export const kTJKTJHealthyCheck = () => open.post('/KTJ/KTJHealthyCheck', undefined, { retryable: true })
export const kTJTCatHealthyCheck = () => open.post('/v2/KTJ/TCatHealthyCheck', undefined, { retryable: true })

/** Requests a pick-up from the carrier. */
export const kTJKTJPickUpRequest = (query: { orderId: Id }) =>
  device.post('/v2/KTJ/KTJPickUpRequest', undefined, { query })
/**
 * The order id travels in the `query` option. As the second argument it would be taken for the
 * body. Unlike the health checks, pick-up requests aren't marked `retryable`.
 */
export const kTJTCatPickUpRequest = (query: { orderId: Id }) =>
  device.post('/v2/KTJ/TCatPickUpRequest', undefined, { query })

/**
 * Each flag can be null as well as true or false, so `!status.PickUpSuccess` also holds for null.
 * Compare with `false` where the difference matters.
 */
export type PickUpStatus = Record<
  'PickUpRequested' | 'PickUpResponse' | 'PickUpSuccess' | 'PickUpHasFail',
  boolean | null
>
export const kTJGetKTJPickUpStatus = (query: { orderId: Id }) =>
  device.get<PickUpStatus>('/KTJ/GetKTJPickUpStatus', query)

/**
 * `ProcessStatus` needs a null check before its fields are read, and its `IsSuccess` is a number,
 * so `=== true` never matches.
 */
export interface LogisticsRecord {
  ServiceLogisticStatusName: string
  TrackingNumber: string | null
  PICKUP_NO: string
  ProcessStatus: { IsSuccess: number; Name: string } | null
  Status: string
}

/** Oldest first, like all lists in this file. */
export const orderGetLogistics = (query: { OrderSn: string }) =>
  open.get<{ Response: { Data: LogisticsRecord[] } }>('/Order/GetLogistics', query)
/**
 * Not interchangeable with `orderGetLogistics`: it asks by `OrderContactId` instead of the order
 * number, and its list is at `Data`, not at `Response.Data`.
 */
export const orderGetTCatLogistics = (query: { OrderContactId: Id }) =>
  device.get<{ Data: LogisticsRecord[] }>('/v2/Order/GetTCatLogistics', query)

interface OrderParcels {
  orderId: Id
  orderSn: string
  /** Also searches for parcels that aren't linked to the order yet. */
  pairLogistics: boolean
}
export interface Parcel {
  ServiceLogisticStatusName: string
  TrackingNumber: string | null
  /**
   * Three independent flags: the type doesn't rule out any combination of them.
   */
  KTJPickUpSuccess: boolean
  KTJPickUpCancel: boolean
  KTJProcessEnd: boolean
  KTJPickUpFailMessage: string | null
  Details: { Price: number }[]
}
export const orderGetKTJOrderContactSummaryUserView = (query: OrderParcels) =>
  device.get<Parcel[]>('/Order/GetKTJOrderContactSummaryUserView', query)
export const orderGetTCatOrderContactSummaryUserView = (query: OrderParcels) =>
  device.get<Parcel[]>('/Order/GetTCatOrderContactSummaryUserView', query)

export interface ParcelProgress {
  OrderId: number
  OrderContactId: number
  ContactName: string
  ContactPhone: string
  ContactTel: string
  ContactAddress: string
  TrackingNumber: string
  PickUpNO: string
  SendDays: number
  LastProgressRate: string
  ProgressRateList: {
    ServiceLogisticStatusName: string
    ServiceLogisticStatusIsAbnormal: boolean
    LogisticUpdateStatusName: string
    LogisticUpdateStation: string
    LogisticUpdateStatusDateTime: string
    IsNowProgress: boolean
  }[]
}
export const kTJGetOrderLogisticDetail = (query: { OrderContactId: Id }) =>
  device.get<ParcelProgress>('/KTJ/GetOrderLogisticDetail', query)

// Laundry

export const laundryGetReceiveTimeOption = () =>
  open.get<{ TimeOptions: { StartTime: string; EndTime: string }[] }>('/Laundry/GetReceiveTimeOption')

/** Requests a pick-up from the laundry. */
export const laundryNoticeSupplier = (body: {
  OrderId: Id
  /**
   * The start and end of one period. Neither their order nor their format is checked here.
   */
  ReceiveStartDateTime: string
  ReceiveEndDateTime: string
}) => device.post('/Laundry/NoticeSupplier', body, { failsLate: true })

/** 1 done well, 2 failed, 3 with a warning */
type LaundryStep = 1 | 2 | 3

export interface LaundryProgress {
  ProgressOverviews: { LaundryStatusId: number; LaundryStatusName: string; Count: number }[]
  ProgressBars: {
    PriceName: string
    /**
     * Null has to be ruled out before the two names are read.
     */
    HadBeenChangeWashTypeInfo: { FirstPriceName: string; LastPriceName: string } | null
    Statuses: { StautsName: string; DateTime: string; Active: boolean; NodeType: LaundryStep }[]
  }[]
}
export const laundryGetOrderLaundryDetailStatusProgressBar = (query: { OrderId: Id }) =>
  device.get<LaundryProgress>('/Laundry/GetOrderLaundryDetailStatusProgressBar', query)
