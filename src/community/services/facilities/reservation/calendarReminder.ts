/*
 * Puts a booking into the phone's calendar and tells the member how that went. setCalendarInfo has
 * calendarEvent build the event, which takes its times from timeOn and its summary of the points
 * from pointNotes, and then passes it on together with the calendar it belongs in. Nothing is kept
 * between calls, so the booking passed in must already hold the final estimate.
 */
import { startOfDay } from '@/base/dates'
import type { FacilityEntry } from '@/backend/endpoints/facilities'
import { addToCalendar, type PhoneEvent } from '@/device/calendar/calendar'
import { $alert, $showToast } from '@/shell/dialogs/dialogs'
import { t } from '../texts'
import type { Estimate } from './bookingPoints'

interface Time {
  hour: number
  min: number
}

export interface Booking {
  facility: Pick<FacilityEntry, 'pf_name' | 'immed_point'>
  date: string
  start: Time
  end: Time
  people: number
  tabletName: string
  estimate: Estimate
}

/**
 * At 1439 minutes the cap keeps an end of 24:00 on the booking's own date, as 1440 would be
 * midnight of the next day.
 */
const lastMinuteOfDay = 24 * 60 - 1

/** The timestamp of a time on that date; 24:00 counts as 23:59. */
export const timeOn = (date: string, { hour, min }: Time) =>
  startOfDay(date) + Math.min(hour * 60 + min, lastMinuteOfDay) * 60_000

/**
 * The sentences are joined without a separator, so any spacing has to come from the texts. A
 * remainder of 0 adds no ReservationNotes4, one of -1 does.
 */
function pointNotes({ facility, estimate: { isFree, total: usedTotalPoint, remain: remainTotalPoint } }: Booking) {
  if (isFree) return t('FacilityReservation.ReservationNotes1')
  return [
    t(`FacilityReservation.ReservationNotes${facility.immed_point ? 2 : 3}`, { usedTotalPoint }),
    remainTotalPoint < 0 ? t('FacilityReservation.ReservationNotes4') : '',
    t('FacilityReservation.ReservationNotes5', { remainTotalPoint }),
  ].join('')
}

export function calendarEvent(booking: Booking): PhoneEvent {
  const { facility, date, start, end, people, tabletName } = booking
  return {
    title: t('FacilityReservation.ReservationReminder'),
    location: facility.pf_name,
    notes: t('FacilityReservation.ReservationNotesTitle', { people, tabletName }) + pointNotes(booking),
    start: timeOn(date, start),
    end: timeOn(date, end),
  }
}

const failureTexts = {
  listCalendars: 'FacilityReservation.CalenderErrorMessage2',
  createCalendar: 'FacilityReservation.CalenderErrorMessage1',
  createEvent: 'FacilityReservation.FailureMessage',
} as const

export async function setCalendarInfo(booking: Booking) {
  const calendar = { name: t('FacilityReservation.ReservationCalendarName'), color: '#3876c0' }
  const result = await addToCalendar(calendarEvent(booking), { calendar })
  // An outcome other than these two passes without a message.
  if (result.outcome === 'added') $showToast(t('FacilityReservation.AddedToCalendar'))
  if (result.outcome === 'failed') $alert(t(failureTexts[result.step], { message: result.message }))
}
