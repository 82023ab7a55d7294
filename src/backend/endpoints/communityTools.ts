/*
 * Wraps the calls behind several household tools: the calendar, gas meter readings, parcel privacy
 * and personal messages. Reads go through the device client with a query. The two `/App` writes
 * instead post a URL-encoded form through the open client and get a bare answer, whose own status
 * field the caller has to check.
 */
import { apiRequest } from '../hosts'
import type { Id, Page } from '../http'

const { device, open } = apiRequest

export interface CalendarEvent {
  com_id: Id
  community: string
  title: string | null
  start_date: string
  start_time: string
  end_time: string
  loc: string
  desc: string
  /** Index of one of five colours; `c_color` overrides it. */
  type: number
  c_color?: string | null
  /**
   * Both the list and a single entry can be null, so check each before reading `url`.
   */
  fileLinks: ({ url: string; extension: string } | null)[] | null
}
export const calendarGetCalendar = (year: number) => device.get<CalendarEvent[]>('/Calendar/getCalendar', { year })

/**
 * `Value` may be text here and in `Previous`, so convert both before comparing: as strings, "9" is
 * greater than "10".
 */
export interface GasPeriod {
  Id: Id
  Ym: string
  DueAt: string
  Detail: { Value: string | number; CreateAt: string } | null
  Previous: { Ym: string; Detail: { Value: string | number } | null } | null
}
export const gasGasInfoAndLastTime = (query: { ComId: string; TabletId: Id }) =>
  device.get<GasPeriod>('/v3.3/Gas/GasInfoAndLastTime', query)
/** `jsonStr` is a JSON array with one meter reading. */
export const appEditGasValue = (form: { jsonStr: string }) =>
  open.post<{ status: string }>('/App/editGasValue', new URLSearchParams(form), { bare: true, resends: true })

/** Lets the whole household see and collect a private parcel. `Status` is "fail" on failure. */
export const appCancelPrivacyPostalTag = (form: { code: string; com_id: string; PostalId: string; user_id: string }) =>
  open.post<{ Status: string | number }>('/App/cancelPrivacyPostalTag', new URLSearchParams(form), { bare: true })

export interface PersonalMessage {
  MessageType: string
  Content: string
  /**
   * `Duration` is text, and `Metadata` may be missing or null.
   */
  Files: { Url: string; MimeType: string; Metadata?: { Duration?: string } | null }[] | null
  PushDate: string
  Community: string
}
export const messageNotificationList = (query: Page & { ComId: string }) =>
  device.get<{ Messages: PersonalMessage[] }>('/v3.51/Message/Notification/List', query)
