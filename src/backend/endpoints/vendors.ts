/*
 * Finds vendors for an order, describes them and reads the records of their work. A match is
 * started first, then its results are read, and the member accepts one result by its id or rejects
 * them for the order. Vendor details and evaluations are looked up separately by vendor id.
 * Pictures and acceptances belong to the time after matching and are requested by order, service
 * or acceptance id.
 */
import { ecRequest } from '../hosts'
import { url, type Id } from '../http'
import type { Acceptance, AcceptanceSummary, PictureTemplate, ServicePictures } from '../records/orders'

const { device } = ecRequest

// Vendor matching

export interface MatchRequest {
  OrderId: Id
  SupplierId: number
  SendJobInSpecifyRange: boolean
  /**
   * Recurring hours as plain numbers: `{ IsWeekend: true, StartHour: 9, EndHour: 12 }` means
   * weekends from 9 to 12. `SpecifyDate` instead names single dates, with its times as strings.
   */
  SpecifyTime?: { IsWeekend: boolean; StartHour: number; EndHour: number }[] | null
  SpecifyDate?: { Date: string; StartTime: string; EndTime: string }[]
}
/** Starts the search for a vendor. */
export const orderSendJobOrderSendJobMatch = (body: MatchRequest) =>
  device.post('/v2/OrderSendJob/OrderSendJobMatch', body)

export interface MatchResults {
  /** How many more times the member may ask for other vendors; null without a result. */
  RemainingTimes: number | null
  ExpiredAt: string
  MatchResults: {
    Id: number
    /** 1 at the requested time, 2 at another */
    MatchType: { Id: number }
    /** 2 when several vendors come together. */
    SendJobType: number
    ServiceTime: { Date: string; StartTime: string; DueTime: string; ServiceHour: number }
    Venders: { Id: number }[]
  }[]
}
export const orderSendJobOrderMatchResult = (query: { OrderId: Id }) =>
  device.get<MatchResults>('/v2/OrderSendJob/OrderMatchResult', query)

/**
 * `MatchResultId` is the `Id` of an entry in `MatchResults`, not the id of one of its `Venders`.
 */
export const orderSendJobAcceptOrderMatchResult = (body: { OrderId: number; MatchResultId: number }) =>
  device.post('/v2/OrderSendJob/AcceptOrderMatchResult', body)

/**
 * Names only the order, so a single result can't be turned down on its own.
 */
export const orderSendJobRejectOrderMatchResult = (body: { OrderId: number }) =>
  device.post('/v2/OrderSendJob/RejectOrderMatchResult', body)

/**
 * One entry of the reply to `vendorInfoRequest`. Its keys are strings, but `info[17]` still finds
 * "17", since JavaScript converts the number. An entry may be null, so check it before reading a
 * field.
 */
export interface Vendor {
  Id: number
  Name: string
  PictureUri: string
  Badge: string
  /** A number, or "統計中" while there are too few ratings. */
  AverageScore: number | string
  PerformanceMetrics: string[][]
}

/** Keyed by vendor id. */
export const vendorInfoRequest = (query: { AuthorizationSupplierIds: number[] }) =>
  device.get<Record<string, Vendor | null>>('/Vendor/Info', query)

export interface Evaluation {
  ScoreId: number
  Name: string
  Community: string
  City: string
  Area: string
  ScoreTime: string
  Score: number
  Note: string
  Tags: { Id: number; TagName: string }[]
}
interface EvaluationQuery {
  authorizationSupplierId: Id
  /**
   * `Cursor` accepts the same values as `CurrentCursor` in the reply, null included.
   */
  queryParams: { Cursor: number | null; Limit: number; SourceType: number }
}
export const vendorEvaluations = ({ authorizationSupplierId, queryParams }: EvaluationQuery) =>
  device.get<{ CurrentCursor: number | null; Data: Evaluation[] }>(
    url`/Vendor/${authorizationSupplierId}/Evaluations`,
    queryParams,
  )

// Photos of the vendors' work

export const orderSendJobPictureStructureV2OrderImages = ({ OrderId }: { OrderId: Id }) =>
  device.get<ServicePictures>(url`/OrderSendJob/PictureStructureV2/Order/${OrderId}/Images`)

/** Two trees: before and after the service. */
export const orderSendJobServiceServicePictureTemplate = ({ serviceId }: { serviceId: Id }) =>
  device.get<{ Structure: PictureTemplate[] }>(url`/OrderSendJob/Service/${serviceId}/ServicePictureTemplate`)

export const orderSendJobGetOrderAcceptanceByOrderId = (query: { OrderId: Id }) =>
  device.get<AcceptanceSummary[]>('/v2/OrderSendJob/GetOrderAcceptanceByOrderId', query)

/**
 * Expects the id of an acceptance, not of the order.
 */
export const orderSendJobGetAcceptanceDetailByOrderAcceptanceId = (query: { OrderAcceptanceId: Id }) =>
  device.get<Acceptance>('/v2/OrderSendJob/GetAcceptanceDetailByOrderAcceptanceId', query)
