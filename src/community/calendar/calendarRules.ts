import { listOf } from '@/base/data'
import { formatDate, shortDate, startOfDay, weekdayOf } from '@/base/dates'
import type { CalendarEvent } from '@/backend/endpoints/communityTools'
import type { PhoneEvent } from '@/device/calendar/calendar'
import { LunarCalendar } from './lunarCalendar'
import { t, tList } from './texts'

const dayLength = 86_400_000

/** Months count from 1. */
export interface Day {
  year: number
  month: number
  day: number
}

/** The day that the route's query asks for. What it leaves out is today's, but a given month starts on its 1st. */
export function initialDay(query: Partial<Record<string, string>>, now: number): Day {
  const read = (name: string, min: number, max: number) => {
    const value = Number(query[name])
    return Number.isInteger(value) && value >= min && value <= max ? value : undefined
  }
  const year = read('year', 1900, 2100) ?? Number(formatDate(now, 'YYYY'))
  const givenMonth = read('month', 1, 12)
  const month = givenMonth ?? Number(formatDate(now, 'M'))
  const day = read('day', 1, 31) ?? (givenMonth ? 1 : Number(formatDate(now, 'D')))
  return { year, month, day: Math.min(day, LunarCalendar.solarDays(year, month)) }
}

/** The years that the calendar offers. */
export const yearsAround = (now: number) => [-1, 0, 1].map((step) => Number(formatDate(now, 'YYYY')) + step)

/** The month that lies `step` months after the given one, or before it if negative. */
export function monthAfter(year: number, month: number, step: number) {
  const months = year * 12 + month - 1 + step
  return { year: Math.floor(months / 12), month: (months % 12) + 1 }
}

/** Six weeks, Sunday first: the days of the month, and null for those of its neighbours. */
export function monthCells(year: number, month: number) {
  const blanks = weekdayOf(`${year}/${month}/1`)
  const length = LunarCalendar.solarDays(year, month)
  return Array.from({ length: 42 }, (_, cell) => (cell >= blanks && cell < blanks + length ? cell - blanks + 1 : null))
}

export function lunarDateOf({ year, month, day }: Day) {
  const lunar = LunarCalendar.solar2lunar(year, month, day)
  return lunar === -1 ? null : lunar
}

export const dayKey = ({ year, month, day }: Day) => `${year}-${month}-${day}`

/** The events that have a title, by `dayKey`: those of one community, or of all without `comId`. */
export function eventsByDay(events: CalendarEvent[], comId?: string) {
  const days = new Map<string, CalendarEvent[]>()
  for (const event of events) {
    if (event.title == null || (comId && String(event.com_id) !== comId)) continue
    const key = formatDate(event.start_date, 'YYYY-M-D')
    days.set(key, [...(days.get(key) ?? []), event])
  }
  return days
}

const categoryColors = ['var(--dv-info)', 'var(--dv-leaf)', 'var(--dv-off)', 'var(--dv-lit)', 'var(--dv-alert)']

export const colorOf = ({ c_color, type }: CalendarEvent) => c_color || (categoryColors[type] ?? categoryColors[0])

export const timesOf = ({ start_time, end_time }: CalendarEvent) =>
  start_time ? [start_time, end_time].filter(Boolean).join(' - ') : ''

export const attachmentsOf = ({ fileLinks }: CalendarEvent) => listOf(fileLinks).filter(({ url }) => url)

export const fullDayOf = ({ year, month, day }: Day) =>
  t('Calendar.FullDay', {
    month: tList('Calendar.Months')[month - 1] ?? month,
    day,
    week: tList('Calendar.FullWeekdays')[weekdayOf(`${year}/${month}/${day}`)] ?? '',
  })

export function dateLineOf({ start_date }: CalendarEvent) {
  const weekday = `${t('Calendar.Week')}${tList('Calendar.Weekdays')[weekdayOf(start_date)]}`
  const inChinese = formatDate(start_date, `MM[${t('Calendar.Month')}]DD[${t('Calendar.Day')}]`)
  return `${shortDate(start_date, inChinese)} ${weekday}`
}

/** An event without times lasts all day, and one that ends before it starts runs past midnight. */
export function toPhoneEvent({ title, loc, desc, start_date, start_time, end_time }: CalendarEvent): PhoneEvent {
  const at = (time: string) => {
    const [hours = 0, minutes = 0] = time.split(':').map(Number)
    return startOfDay(start_date) + (hours * 60 + minutes) * 60_000
  }
  const start = at(start_time || '00:00')
  const end = at(end_time || start_time || '23:59')
  return {
    title: title ?? '',
    location: loc || '',
    notes: desc || '',
    start,
    end: end < start ? end + dayLength : end,
  }
}
