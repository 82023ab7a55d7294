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
  /** Rows for the hours of a day, ended by ";", each with a flag for every weekday from Monday on. */
  time_table: string
  /** "none" on days when it is closed. */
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
  /** People that the place holds; 0 is not stated. */
  res_attendLimit: number
  /** People for whom the app may book. */
  maximum_people: number
  /** Minutes of one unit of time. */
  res_limitTime: number
  /** So many bookings of a household in so many days. */
  res_limitCount: number
  res_limitDay: number
  /** Minutes before the start until which it can be cancelled; 0 never, -1 until the start. */
  res_cancelTime: number
  /** A cancellation gives the points back. */
  return_point: number
  point: number
  pointList: { point_name: string; open: boolean }[]
  /** 1 takes the points at booking, 0 at entry. */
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
  /** When `PointList` is empty. */
  point: number
  PointList: { point_name: string; point: number }[]
  /** 1 booked, 0 cancelled */
  res_status: number
  /** 1 while something lent is not back. */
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
  /** How many people come. */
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
