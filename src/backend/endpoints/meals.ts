import { apiRequest } from '../hosts'
import { url, type Id, type Page } from '../http'

const { member } = apiRequest

export interface Clubhouse {
  /** UTC offset such as "08:00:00", signed if negative; missing in Taiwan. */
  BaseUtcOffset?: string
  ClubhouseHolidays: { HolidayDate: string }[]
  ClubhouseBusinesses: {
    /** From Monday, 1, to Sunday, 7. */
    Weekday: number
    IsOpen: number
    ClubhouseBusinessHourses: { OpenTime: string; CloseTime: string }[]
  }[]
  ClubhouseTables: { TableNo: Id }[]
}

/** `IsCheck` is 1 for items and prices that are available. */
export interface MenuItem {
  Id: Id
  ParentId: Id
  Name: string
  IsCheck: number
  /** 1 general points, 2 cash points */
  Prices: { Id: Id; PriceType: number; UnitPrice: number; IsCheck: number }[]
  /** Groups of options. */
  ChooseParents: { Id: Id; Name: string; Children: { Id: Id; Name: string }[] }[]
}

export interface Menu {
  Parents: { Id: Id; Name: string; IsCheck: number; Children: MenuItem[] }[]
}

export interface DiningOption {
  /** 1 dine in, 2 takeaway, 3 scheduled pick-up */
  DiningOption: 1 | 2 | 3
  TableNo: string | null
  ReservationAtUtc: string | null
}

interface MealOrder {
  TabletId: Id
  PriceType: number
  ActualAmount: number
  Items: {
    MenuSettingId: Id
    MenuPriceId: Id
    GroupName: string
    ItemName: string
    ChooseName: string
    UnitPrice: number
    Quantity: number
    Chooses: { SpecSettingId: Id; Name: string }[]
  }[]
  Dining: DiningOption
  Note: string
}

export interface MealOrderForm {
  Id: Id
  /** The order number shown to the member. */
  ComOrderId: string
  /** 4 can be cancelled, 11 waits at the counter, 14 was cancelled by the resident. */
  State: number
  StateName: string
  CreatedAtUtc: string
  Dining: DiningOption
  PriceTypeName: string
  ActualAmount: number
  Items: { GroupName: string | null; ItemName: string | null; Quantity: number }[]
  CanceledStatus: unknown
  VoidedStatus: unknown
  Note: string
}

type Period = Page & { StartDateTime: string; EndDateTime: string }

export const tableFoodClubhouseAndMenu = (comId: string) =>
  member.get<{ Clubhouse?: Clubhouse | null; Menu?: Menu | null }>(url`/v3/TableFood/${comId}/Clubhouse-And-Menu`)
/** Paid with one kind of points. */
export const tableFoodFormOrderSingle = (comId: string, body: MealOrder) =>
  member.post<{ Id: Id }>(url`/v3/TableFood/${comId}/Form/Order/Single`, body)
/** Like `tableFoodFormOrderSingle`, but a shortfall in one kind of points is paid from the household's other kind. */
export const tableFoodFormOrderMode = (comId: string, body: MealOrder) =>
  member.post<{ Id: Id }>(url`/v3/TableFood/${comId}/Form/Order/Mode`, body)
export const tableFoodFormInProgress = (comId: string, query: Period) =>
  member.get<{ Forms: MealOrderForm[] }>(url`/v3/TableFood/${comId}/Form/In-Progress`, query)
export const tableFoodFormClosed = (comId: string, query: Period) =>
  member.get<{ Forms: MealOrderForm[] }>(url`/v3/TableFood/${comId}/Form/Closed`, query)
export const tableFoodFormOrderCancelled = (comId: string, orderId: Id) =>
  member.patch(url`/v3/TableFood/${comId}/Form/Order/${orderId}/Cancelled`, {})
