import { formatDate, startOfDay, timeOf, weekdayOf } from '@/base/dates'
import type { OpenTime, WorkingDay } from '@/backend/endpoints/services'
import type { TimeChoice, TimeRange } from '../parts/orderDraft'
import { t } from './texts'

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

/** The hours of a part of the day: 1 morning, 2 afternoon, 4 evening, 7 any. Staff are asked for within them. */
export const slotHours = new Map([
  [1, { StartHour: 9, EndHour: 13 }],
  [2, { StartHour: 13, EndHour: 18 }],
  [4, { StartHour: 18, EndHour: 22 }],
  [7, { StartHour: 9, EndHour: 22 }],
])

/** The times of day for a reservation code; all of them if the code is missing or unknown. */
export function $getTimeSlot(reservation?: number) {
  const codes = [1, 2, 4, 7] as const
  const known = codes.filter((code) => code === reservation)
  return (known.length ? known : codes).map((code) => ({ title: t(`ServiceBooking.Slot.${code}`), reservation: code }))
}

/** When the booked part of a day ends, as "2026/03/02 13:00". Without one, the date. */
export function endOfSlot(date: string, slot = 0) {
  const hours = slotHours.get(slot)
  return hours ? `${date} ${hours.EndHour}:00` : date
}

/** The slots in a sum of 1 (morning), 2 (afternoon) and 4 (evening). With several, 7 (any) follows them. */
export function slotsOf(reservation: number, date = '', now = Date.now()) {
  const isOver = (slot: number) => date !== '' && timeOf(endOfSlot(date, slot)) < now
  const isKnown = reservation >= 1 && reservation <= 7
  const slots = isKnown ? ([1, 2, 4] as const).filter((slot) => reservation & slot && !isOver(slot)) : []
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
export function timesOn(date: string, timeRange: TimeRange, now: number) {
  const earliest = startOfDay(date) === startOfDay(now) ? formatDate(now, 'HH:mm') : ''
  return Object.entries(timeRange[weekdayOf(date) || 7] ?? {})
    .flatMap(([hour, minutes]) => minutes.map((minute) => `${hour}:${minute}`))
    .filter((time) => time >= earliest)
    .sort()
}

/** The open hours of a date in minutes, in order. */
const hoursOn = (ranges: OpenTime[], date: string) =>
  ranges
    .filter(({ Days }) => Days === (weekdayOf(date) || 7))
    .map((range) => ({ opens: minutesOf(range.StartTime), closes: minutesOf(range.DueTime) }))
    .sort((a, b) => a.opens - b.opens)

/** Of the times on a date, those at which a visit can begin: closing time isn't one. */
export function startsAmong(times: string[], ranges: OpenTime[], date: string) {
  const hours = hoursOn(ranges, date)
  return times.filter((time) => hours.some(({ opens, closes }) => opens <= minutesOf(time) && minutesOf(time) < closes))
}

/** The first working day from `date` on that can be booked ("" for none), and the days passed over. */
export function firstOpenDay(days: WorkingDay[], date: string, canBook: (date: string) => boolean) {
  const working = days.filter((day) => day.IsWork).map((day) => day.FeatureDate)
  const candidates = working.includes(date) ? working.slice(working.indexOf(date)) : []
  const found = candidates.find(canBook)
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
  const wantedMinute = selectHour === wanted.selectHour ? wanted.selectMinute : ''
  return { showHour, showMinute, selectHour, selectMinute: keepOrFirst(showMinute, wantedMinute) }
}

/** The end lies after the start. */
export function chooseEnd(times: string[], start: TimeChoice, wanted: Wanted = {}) {
  const isOvertaken = timeIn(wanted) < timeIn(start)
  return chooseTime(
    times.filter((time) => time > timeIn(start)),
    isOvertaken ? {} : wanted,
  )
}

export const isChosen = (time: Wanted) => timeIn(time) !== ''

/** The breaks between open hours that the chosen span covers, such as "[12:00-13:00]". */
export function closedHours(ranges: OpenTime[], date: string, start: Wanted, end: Wanted) {
  const [from, to] = [minutesOf(timeIn(start)), minutesOf(timeIn(end))]
  const hours = hoursOn(ranges, date)
  return hours.flatMap(({ closes }, index) => {
    const reopens = hours[index + 1]?.opens ?? closes
    return reopens > closes && closes < to && reopens > from ? `[${asTime(closes)}-${asTime(reopens)}]` : []
  })
}
