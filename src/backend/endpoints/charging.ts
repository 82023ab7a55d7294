import { apiRequest } from '../hosts'
import { url, type Id, type Page } from '../http'

const { member, device, membersDevice } = apiRequest

/** Price per kWh: flat, or by weekday and hour. */
export interface ChargingPrice {
  FixedPrice?: number
  TimeOfUsePrice?: {
    Summary?: { High?: number; Low?: number }
    /** Keyed by English weekday name. */
    Details?: Record<string, { BeginHour: number; EndHour: number; Price: number }[]>
  }
}

/** The idle fee for staying plugged in after charging. */
export interface IdlePrice {
  Enabled?: boolean
  IdleUnitMinutes: number
  IdlePricePerUnit: number
  IdleBufferMinutes: number
}

export interface Pricing {
  ChargingPrice?: ChargingPrice
  SummerChargingPrice?: ChargingPrice
  NonSummerChargingPrice?: ChargingPrice
  IdlePrice?: IdlePrice
}

interface Availability {
  Available: number
  Total: number
}

export interface ChargingSummaryRow extends Availability {
  ComId: string
  ComName: string
  /** By plug type. */
  Spaces: (Availability & { Type: string })[]
}

export interface ChargingConnector {
  ConnectorSn: string
  Name: string
  /** The plug type, such as "CCS1". */
  ConnectorType: string
  /** 1 available, 2 in use, 3 in maintenance, 4 preparing */
  AvailableStatus: number
  HasSchedule: boolean
  CanSubscribe: boolean
  CanUnsubscribe: boolean
}

export type ChargingConnectorsByCommunity = Record<
  string,
  { CommunityName: string; Connectors: ChargingConnector[]; Pricing: Pricing } | null
>

export interface ChargingConnectorInfo {
  IsMaintenance: boolean
  IsAvailableOrPreparing: boolean
  IsExpired: boolean
  ComId: string
  ComName: string
  /** 1 public, 2 private */
  ChargerType: number
  /** 1 paid after each charge, 2 with the management fee */
  ContractModes: number[]
}

interface Preparation {
  ConnectorSn: string
  Expiration: string
  IsPreparing: boolean
  Pricing: Pricing
}

export interface ChargingSchedule {
  ScheduleId: Id
  ConnectorSn: string
  TabletId: Id
  StartTime: string
  StopTime: string
  CreatedTime: string
}

/** The member's active charging state; fields that don't apply are missing. */
export interface ChargingActiveObjects {
  Order?: {
    OrderId: Id
    /** 3 charging, 4 stopping, 5 stopped but still plugged in */
    OrderStatus: number
    StartTime: string
    StopTime: string
    LastInfoUpdateTime: string
    KWH: number
    ElectricityFee: number
    IdleFee: number
    Pricing: Pricing
  }
  Schedule?: ChargingSchedule
  Charge?: { ChargerType: number }
}

export interface ChargingOrderRow {
  OrderId: Id
  ComName: string
  TabletName: string
  ServiceAccountPostalName: string
  ConnectorSn: string
  StartTime: string
  EstimatedFee: number
  BillStatus: number
  IsFromSchedule: boolean
}

/** Statuses 10 to 12 are settled, 12 with the management fee. */
interface ChargingBill {
  KWH: number
  ElectricityFee: number
  IdleFee: number
  TotalFee: number
  BillStatus: number
}

export interface ChargingOrderDetail {
  OrderId: Id
  /** 6 is finished. */
  Status: number
  ConnectorSn: string
  ConnectorName: string
  StartTime: string
  StopTime: string
  FinishTime: string
  ComId: string
  ComName: string
  TabletName: string
  ServiceAccountPostalName: string
  Pricing: Pricing | null
  Bill: ChargingBill & { TappayOrderNumber: string }
  Schedule: { CreatedTime: string } | null
  ContractMode: number
  ChargerType: number
}

export interface ChargingScheduleListItem {
  ScheduleId: Id
  /** 1 success, 2 failed, 3 exception, 4 cancelled */
  ScheduleStatus: number
  CreatedTime: string
  CommunityName: string
  TabletName: string
  ServiceAccountPostalName: string
  ConnectorSn: string
}

interface ChargingScheduleDetail {
  ScheduleStatus: number
  History: { SchedulePhase: number; Time: string; StatusId: Id }[]
}

interface ChargingScheduleRequest {
  ConnectorSn: string
  SelectedTabletId: Id
  /** Local time, like StopTime: "2024-05-01T08:30". */
  StartTime: string | null
  StopTime: string | null
  ContractMode: Id
}

interface ChargingScheduleChange {
  Changes: { StartTime?: string | null; StopTime: string | null; IsCanceled: true | null; ContractMode?: Id }
}

/** `PaymentState` is 1 when something is overdue, 2 when it soon will be. */
export interface TabletPaymentStatus {
  TabletId: Id
  Payments: { ContractMode: number; PaymentState: number }[]
}

export const evChargingConnectorsSummary = () =>
  device.get<{ PublicConnectorSummary: ChargingSummaryRow[]; HasPrivateConnectors: boolean }>(
    '/v3.50/EvCharging/Connectors/Summary',
  )
export const evChargingConnectors = (query: { ChargerType: number; ComId?: string; ConnectorSn?: string }) =>
  membersDevice.get<ChargingConnectorsByCommunity>('/v3.50/EvCharging/Connectors', query)
export const evChargingConnectorsInfo = (connectorSn: string) =>
  device.get<ChargingConnectorInfo>(url`/EvCharging/Connectors/${connectorSn}/Info`)
/** Whether the car is plugged in. Asked again and again until charging can start. */
export const evChargingConnectorsReady = (connectorSn: string, query: { TabletId: Id }) =>
  member.get<Preparation>(url`/v3.43/EvCharging/Connectors/${connectorSn}/Ready`, query)
/** The households that may use a private connector. */
export const evChargingConnectorAllowList = (query: { ConnectorSn: string }) =>
  device.get<{ Tablets: { TabletId: Id }[] }>('/v3/EvCharging/ConnectorAllowList', query)
export const evChargingDeviceTabletsPaymentStatus = () =>
  device.get<{ DevicesTabletsPaymentStatuses: TabletPaymentStatus[] }>('/v3/EvCharging/DeviceTabletsPaymentStatus')

/** Subscribes to a push notification for when the connector is free. */
export const postEvChargingConnectorsSubscription = (connectorSn: string) =>
  member.post(url`/EvCharging/Connectors/${connectorSn}/Subscription`)
export const deleteEvChargingConnectorsSubscription = (connectorSn: string) =>
  member.delete(url`/EvCharging/Connectors/${connectorSn}/Subscription`)

export const evChargingActiveObjects = () => member.get<ChargingActiveObjects>('/EvCharging/ActiveObjects')

/** A host that is slow to start, stop or settle a charge hasn't failed. */
const slow = { timeout: 50_000 }
export const postEvChargingOrders = (connectorSn: string, tabletId: Id, contractMode: Id) =>
  member.post<{ OrderId: Id }>(
    url`/EvCharging/Orders?ConnectorSn=${connectorSn}&TabletId=${tabletId}&ContractMode=${contractMode}`,
    undefined,
    { ...slow, failsLate: true },
  )
export const evChargingOrdersStop = (orderId: Id) =>
  member.post(url`/EvCharging/Orders/${orderId}/Stop`, undefined, slow)

export const getEvChargingOrders = (query: Page) => device.get<ChargingOrderRow[]>('/EvCharging/Orders', query)
export const getEvChargingOrdersById = (orderId: Id) =>
  device.get<ChargingOrderDetail>(url`/v3.43/EvCharging/Orders/${orderId}`)
export const evChargingOrdersBill = (orderId: Id) =>
  member.get<ChargingBill & { PaySuccessTime: string; PayMethod: number }>(url`/EvCharging/Orders/${orderId}/Bill`)
/** `PayMethod` is 1 for a card, 2 for Google Pay, 3 for Apple Pay. */
export const evChargingOrdersBillPay = (orderId: Id, body: { Prime: string; PayMethod: number }) =>
  member.post(url`/EvCharging/Orders/${orderId}/Bill/Pay`, body, slow)

export const getEvChargingSchedules = (query: Page) =>
  device.get<{ Items: ChargingScheduleListItem[] }>('/EvCharging/Schedules', query)
export const getEvChargingSchedulesById = (scheduleId: Id) =>
  device.get<ChargingScheduleDetail>(url`/EvCharging/Schedules/${scheduleId}`)
export const postEvChargingSchedules = (body: ChargingScheduleRequest) =>
  member.post<{ ScheduleId: Id }>('/EvCharging/Schedules', body)
export const patchEvChargingSchedules = (scheduleId: Id, body: ChargingScheduleChange) =>
  member.patch(url`/EvCharging/Schedules/${scheduleId}`, body)
