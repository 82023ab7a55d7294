/*
 * Derives what a booking record shows from the server's entry. `classifyRecord` takes the time
 * from its caller, so the same entry can be judged again as the clock moves on; the text functions
 * follow the current language.
 */
import { listOf } from '@/base/data'
import { formatDate, timeOf } from '@/base/dates'
import type { ReservationHistoryEntry } from '@/backend/endpoints/facilities'
import { hostWord } from '@/i18n/hostWords'
import { language } from '@/i18n/messages'
import { t } from '../texts'

export const Status = { cancelled: 0, booked: 1 }

/**
 * Its result is used only for bookings that aren't current, so a status still at `booked` means
 * the time ran out.
 */
function historyTag({ res_status, lend }: ReservationHistoryEntry) {
  if (res_status === Status.booked) return 'noShow'
  if (res_status === Status.cancelled) return 'cancelled'
  return lend === 1 ? 'notReturned' : null
}

export function classifyRecord(entry: ReservationHistoryEntry, now: number) {
  // `res_due` is only a time, such as "20:00"; its date comes from the first 11 characters of
  // `res_start`, which include the space.
  const { res_start, res_due, res_status, res_cancelTime: deadline, isDevice } = entry
  const minutesLeft = (timeOf(res_start) - now) / 60_000
  const isBooked = res_status === Status.booked
  const isUpcoming = isBooked && minutesLeft > 0
  /** Whoever is late may still come. */
  const isCurrent = isUpcoming || (isBooked && now < timeOf(res_start.slice(0, 11) + res_due))
  // A deadline of 0 is falsy and forbids cancelling, while -1 allows it right up to the start, as
  // any positive time left exceeds it. With 0.4 minutes left `minute` rounds to 0, so 0 has to be
  // told apart from null.
  return {
    ...entry,
    isCurrent,
    /** Only within the last hour. */
    minute: isUpcoming && minutesLeft <= 60 ? Math.round(minutesLeft) : null,
    canCancel: isUpcoming && isDevice === 1 && Boolean(deadline) && minutesLeft > deadline,
    tag: isCurrent ? null : historyTag(entry),
  } as const
}

export type ReservationRecord = ReturnType<typeof classifyRecord>

/** "2026/03/01(日) 09:00-10:00", or "2026/03/01 (Sun) 09:00-10:00" */
export function timeText({ res_start, week, res_due }: ReservationHistoryEntry) {
  const weekday = `${language.value === 'zhTW' ? '' : ' '}(${hostWord(week)})`
  // The square brackets mark the weekday as literal text, so its letters aren't read as part of
  // the date pattern.
  return `${formatDate(res_start, `YYYY/MM/DD[${weekday}] HH:mm`)}-${res_due}`
}

export function pointText({ PointList, point }: ReservationHistoryEntry) {
  const kinds = listOf(PointList)
  // Without any kinds, a single entry is made up from the total, so both cases are worded the same
  // way.
  return (kinds.length ? kinds : [{ point_name: t('FacilityRecord.Points'), point }])
    .map(({ point_name: pointName, point }) => t('FacilityRecord.UsedPoint', { pointName: hostWord(pointName), point }))
    .join('')
}
