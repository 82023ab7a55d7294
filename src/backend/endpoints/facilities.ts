import { apiRequest } from '../hosts'
import type { Id } from '../http'

const { device } = apiRequest

export interface FacilityEntry {
  pf_id: Id
  pf_name: string
  /** 0 others, 1 sport, 2 leisure, 3 public, 4 film, 5 learning, 6 dining */
  pf_type: number
  pf_type_format: string
  pf_desc: string
  pf_pic_urls: string[]
  /** One row per hour, each ending in ";", with a flag for each weekday from Monday on. */
  time_table: string
  /** "none" on days when the facility is closed. */
  w_mon: string
  w_tue: string
  w_wed: string
  w_thu: string
  w_fri: string
  w_sat: string
  w_sun: string
  is_reservation: boolean
  /** 0 when only the office takes bookings. */
  res_rule: number
  /** The last day that can be booked; empty for no limit. */
  res_allowTime: string
  /** Capacity in people; 0 if not stated. */
  res_attendLimit: number
  /** The most people that can be booked through the app. */
  maximum_people: number
  /** Length of one time slot, in minutes. */
  res_limitTime: number
  /** Limits a household's number of bookings within a number of days. */
  res_limitCount: number
  res_limitDay: number
  /** Cancellation deadline in minutes before the start; 0 never, -1 until the start. */
  res_cancelTime: number
  /** Whether cancelling refunds the points. */
  return_point: number
  point: number
  pointList: { point_name: string; open: boolean }[]
  /** 1 deducts the points at booking, 0 at entry. */
  immed_point: number
  /** How the points are counted, 0 to 4. */
  res_pointRule: number
}

interface Moment {
  timeStr: string
  hour: number
  min: number
  /** Seats left. */
  people: number
}

export interface ReservationSlot extends Moment {
  endTime: Moment[]
}

export interface ReservationHistoryEntry {
  res_id: Id
  tablet_id: Id
  tablet_note: string
  pf_name: string
  res_start: string
  res_due: string
  week: string
  people: number
  /** Used when `PointList` is empty. */
  point: number
  PointList: { point_name: string; point: number }[]
  /** 1 booked, 0 cancelled */
  res_status: number
  /** 1 while borrowed equipment hasn't been returned. */
  lend: number
  reservation_by: string
  cancel_by: string
  res_cancelTime: number
  /** 1 when the app may cancel it. */
  isDevice: number
  return_point: number
}

interface Reservation {
  com_id: string
  tablet_id: Id
  pf_id: Id
  day: string
  start_hour: number
  start_min: number
  due_hour: number
  due_min: number
  /** Number of people. */
  user: number
}

export const facilitiesGetFacilitiesList = (query: { com_id: string }) =>
  device.get<FacilityEntry[]>('/Facilities/getFacilitiesList', query)
export const facilitiesGetReservationInfo = (query: { pf_id: Id; targetDate: string }) =>
  device.get<ReservationSlot[]>('/Facilities/getReservationInfo', query)
export const facilitiesSendReservation = (body: Reservation) => device.post('/Facilities/sendReservation', body)
export const facilitiesGetResHistory = (query: { com_id: string }) =>
  device.get<ReservationHistoryEntry[]>('/Facilities/getResHistory', query)
export const facilitiesSetCancelReservation = ({ res_id }: { res_id: Id }) =>
  device.put('/Facilities/setCancelReservation', undefined, { query: { res_id } })

/** Opens the door whose code was scanned. */
export const electricLock = (body: { Qrcode: string; TabletId: Id }) => device.post('/v4.9/ElectricLock', body)
