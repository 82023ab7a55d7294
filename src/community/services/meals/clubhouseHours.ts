import { recordsOf } from '@/base/data'
import { formatAtOffset, formatDate, shortDate, startOfDay, weekdayOf } from '@/base/dates'
import type { Clubhouse } from '@/backend/endpoints/meals'
import { t } from './texts'

// Dates are "YYYY-MM-DD" and times "HH:mm", both on the clubhouse's clock, so they can be compared as text.

interface OpeningHours {
  open: string
  close: string
}

const offsetOf = (clubhouse: Clubhouse | null) => clubhouse?.BaseUtcOffset || '08:00:00'

/** Formats an instant on the clubhouse's clock, wherever the phone is. */
const formatAtClubhouse = (clubhouse: Clubhouse | null, instant: string | number, pattern: string) =>
  formatAtOffset(instant, pattern, offsetOf(clubhouse))

export const clubhouseTime = (clubhouse: Clubhouse | null, instant: string | number) => ({
  date: formatAtClubhouse(clubhouse, instant, 'YYYY-MM-DD'),
  time: formatAtClubhouse(clubhouse, instant, 'HH:mm'),
})

/** The pick-up time as the server wants it: "2026-03-01T12:30:00+08:00". */
export const reservationOf = (clubhouse: Clubhouse | null, date: string, time: string) =>
  `${date}T${time}:00${formatAtClubhouse(clubhouse, 0, 'Z')}`

export const addDays = (date: string, days: number) => formatDate(startOfDay(date, days), 'YYYY-MM-DD')

/** The opening hours of a day; null on a holiday or a closed weekday. */
function hoursOn(clubhouse: Clubhouse | null, date: string): OpeningHours[] | null {
  if (recordsOf(clubhouse?.ClubhouseHolidays).some(({ HolidayDate }) => HolidayDate.startsWith(date))) return null
  const weekday = weekdayOf(date) || 7
  const day = recordsOf(clubhouse?.ClubhouseBusinesses).find(({ Weekday }) => Weekday === weekday)
  if (day?.IsOpen !== 1) return null
  return recordsOf(day.ClubhouseBusinessHourses).map(({ OpenTime, CloseTime }) => ({
    open: OpenTime.slice(0, 5),
    close: CloseTime.slice(0, 5),
  }))
}

/** Hours that run past midnight never match. */
const validHoursOn = (clubhouse: Clubhouse | null, date: string) =>
  (hoursOn(clubhouse, date) ?? []).filter(({ open, close }) => open < close)

const includes = (hours: OpeningHours[], time: string) => hours.some(({ open, close }) => open <= time && time < close)

export function checkBusinessHours(clubhouse: Clubhouse | null, now: number) {
  const { date, time } = clubhouseTime(clubhouse, now)
  return includes(validHoursOn(clubhouse, date), time)
}

export function getBusinessHoursText(clubhouse: Clubhouse | null, now: number) {
  if (!clubhouse) return ''
  const hours = hoursOn(clubhouse, clubhouseTime(clubhouse, now).date)
  return (
    hours?.map(({ open, close }) => `${open}~${close}`).join(t('General.ListSeparator')) ?? t('OrderFood.ClosedToday')
  )
}

export const daysAhead = 3

export function isPickupDate(clubhouse: Clubhouse | null, date: string, now: number) {
  const today = clubhouseTime(clubhouse, now).date
  return today <= date && date <= addDays(today, daysAhead) && hoursOn(clubhouse, date) !== null
}

/** The first opening in the 7 days after `date`, as "3/1 09:30". */
function nextBusinessTime(clubhouse: Clubhouse | null, date: string) {
  for (let days = 1; days <= 7; days++) {
    const day = addDays(date, days)
    const [first] = validHoursOn(clubhouse, day)
      .map(({ open }) => open)
      .sort()
    if (first) return `${shortDate(day, formatDate(day, 'M/D'))} ${first}`
  }
}

/** Why a meal can't be picked up at that time; undefined if it can. */
export function pickupTimeError(clubhouse: Clubhouse | null, date: string, time: string, now: number) {
  const hours = validHoursOn(clubhouse, date)
  const current = clubhouseTime(clubhouse, now)
  const isInside = includes(hours, time)
  if (isInside && `${date} ${time}` >= `${current.date} ${current.time}`) return undefined
  if (!hours.length) return t('OrderFood.TimeUnavailable')
  if (date === current.date && hours.every(({ close }) => close <= current.time)) {
    const next = nextBusinessTime(clubhouse, date)
    return next ? t('OrderFood.TimeUnavailableWithNext', { time: next }) : t('OrderFood.TimeUnavailable')
  }
  if (isInside) return t('OrderFood.TimePast')
  const labels = hours.map(({ open, close }) => `${open} ~ ${close}`)
  return t('OrderFood.TimeUnavailableWithHours', { hours: labels.join(t('General.ListSeparator')) })
}

export const minuteStep = 15

/** The times of a day on the picker at which a meal can be picked up. */
export function pickupTimes(clubhouse: Clubhouse | null, date: string, now: number) {
  const steps = Array.from({ length: (24 * 60) / minuteStep }, (_, step) => step * minuteStep * 60_000)
  return steps
    .map((time) => formatAtOffset(time, 'HH:mm', '00:00'))
    .filter((time) => !pickupTimeError(clubhouse, date, time, now))
}
