import { parseDate } from '@/base/dates'
import type { OpenTime, WorkingDay } from '@/backend/endpoints/services'
import type { TimeChoice, TimeRange } from '../order/orderDraft'

// Times of day are texts such as "09:30", which sort as the times do. "24:00" is the end of the day.

/** The time types in which a clock time is chosen: the step in minutes, and whether there is an end time. */
const clocks: Partial<Record<number, { step: number; hasEnd: boolean }>> = {
  3: { step: 60, hasEnd: false },
  4: { step: 60, hasEnd: true },
  5: { step: 30, hasEnd: false },
  6: { step: 30, hasEnd: true },
  7: { step: 5, hasEnd: false },
  8: { step: 5, hasEnd: true },
}

/** What the user chooses for a service of this time type. */
export const bookingForm = (timeType: number) => ({
  hasDate: timeType !== 10,
  hasDayKind: timeType === 10,
  hasSlot: timeType === 1 || timeType === 10,
  clock: clocks[timeType],
})

/** The slots in a sum of 1 (morning), 2 (afternoon) and 4 (evening). With several, 7 (any) follows them. */
export function slotsOf(reservation: number) {
  const slots = reservation >= 1 && reservation <= 7 ? ([1, 2, 4] as const).filter((slot) => reservation & slot) : []
  return slots.length > 1 ? [...slots, 7 as const] : slots
}

const twoDigits = (value: number) => String(value).padStart(2, '0')
const asTime = (minutes: number) => `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`
const hourOf = (time: string) => time.slice(0, 2)
const minuteOf = (time: string) => time.slice(3)

function minutesOf(time: string) {
  const [hour = 0, minute = 0] = time.split(':').map(Number)
  return hour * 60 + minute
}

const weekdayOf = (date: string) => parseDate(date).day() || 7

/** Joins neighbouring entries of a weekday where one ends as the next begins. Entries without a time are dropped. */
export function sortOpenDateTime(entries: OpenTime[]) {
  const ranges: OpenTime[] = []
  for (const entry of entries.filter(({ StartTime, DueTime }) => StartTime && DueTime)) {
    const last = ranges.at(-1)
    if (last?.Days === entry.Days && last.DueTime === entry.StartTime) last.DueTime = entry.DueTime
    else ranges.push({ ...entry })
  }
  return ranges
}

/** Every multiple of the step within the open ranges, both ends included. */
export function sortDateTimeRange(ranges: OpenTime[], step: number) {
  const timeRange: TimeRange = {}
  for (const { Days, StartTime, DueTime } of ranges) {
    const hours = (timeRange[Days] ??= {})
    for (let at = Math.ceil(minutesOf(StartTime) / step) * step; at <= minutesOf(DueTime); at += step) {
      const time = asTime(at)
      hours[hourOf(time)] = [...new Set(hours[hourOf(time)]).add(minuteOf(time))].sort()
    }
  }
  return timeRange
}

/** The times that can still be booked on a date, in order. */
export function timesOn(date: string, timeRange: TimeRange, now: Date) {
  const earliest = parseDate(date).isSame(now, 'day') ? asTime(now.getHours() * 60 + now.getMinutes()) : ''
  return Object.entries(timeRange[weekdayOf(date)] ?? {})
    .flatMap(([hour, minutes]) => minutes.map((minute) => `${hour}:${minute}`))
    .filter((time) => time >= earliest)
    .sort()
}

/** The first working day from `date` on that has times left ("" for none), and the days passed over. */
export function firstDayWithTimes(days: WorkingDay[], date: string, timeRange: TimeRange, now: Date) {
  const working = days.filter((day) => day.IsWork).map((day) => day.FeatureDate)
  const candidates = working.includes(date) ? working.slice(working.indexOf(date)) : []
  const found = candidates.find((candidate) => timesOn(candidate, timeRange, now).length)
  return { date: found ?? '', skipped: found ? candidates.slice(0, candidates.indexOf(found)) : candidates }
}

export type Wanted = Partial<Pick<TimeChoice, 'selectHour' | 'selectMinute'>>

/** "" unless both hour and minute are chosen. */
const timeIn = ({ selectHour, selectMinute }: Wanted) =>
  selectHour && selectMinute ? `${selectHour}:${selectMinute}` : ''

export const isOffered = (times: string[], wanted: Wanted) => times.includes(timeIn(wanted))

const keepOrFirst = (offered: string[], wanted = '') => (offered.includes(wanted) ? wanted : (offered[0] ?? ''))

/** The hours and minutes on offer among `times`. What is wanted stays if it is offered; otherwise the first is taken. */
export function chooseTime(times: string[], wanted: Wanted = {}): TimeChoice {
  const showHour = [...new Set(times.map(hourOf))]
  const selectHour = keepOrFirst(showHour, wanted.selectHour)
  const showMinute = times.filter((time) => hourOf(time) === selectHour).map(minuteOf)
  return { showHour, showMinute, selectHour, selectMinute: keepOrFirst(showMinute, wanted.selectMinute) }
}

/** The end lies after the start. Only a start at closing time has itself as its end, which `timeFault` refuses. */
export function chooseEnd(times: string[], start: TimeChoice, wanted: Wanted = {}) {
  const later = times.filter((time) => time > timeIn(start))
  const isOvertaken = timeIn(wanted) < timeIn(start)
  return chooseTime(later.length ? later : times.slice(-1), isOvertaken ? {} : wanted)
}

/** Why the chosen times can't be booked, as the key of the message. */
export function timeFault(start: TimeChoice, end: TimeChoice | null) {
  if (!timeIn(start) || (end && !timeIn(end))) return 'NoSelectedTimeAlert'
  if (!end) return null
  const closingTime = timeIn({ selectHour: start.showHour.at(-1), selectMinute: start.showMinute.at(-1) })
  if (timeIn(start) === closingTime) return 'SameTimeStartEndAlert'
  return timeIn(start) > timeIn(end) ? 'EndTimeEarlyAlert' : null
}

/** The breaks between the open ranges that the chosen span touches, such as "[12:00-13:00]". */
export function closedHours(ranges: OpenTime[], date: string, start: Wanted, end: Wanted) {
  const [from, to] = [minutesOf(timeIn(start)), minutesOf(timeIn(end))]
  const touched = ranges
    .filter(({ Days }) => Days === weekdayOf(date))
    .map((range) => ({ opens: minutesOf(range.StartTime), closes: minutesOf(range.DueTime) }))
    .filter(({ opens, closes }) => from < closes && to > opens)
    .sort((a, b) => a.opens - b.opens)
  return touched.flatMap(({ closes }, index) => {
    const reopens = touched[index + 1]?.opens ?? closes
    return reopens > closes ? `[${asTime(closes)}-${asTime(reopens)}]` : []
  })
}
