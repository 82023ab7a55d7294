import dayjs, { type Dayjs } from 'dayjs'
import utc from 'dayjs/plugin/utc'

// Import this module only from lazily loaded code, so that dayjs stays out of the first script.
dayjs.extend(utc)

type DateInput = string | number | Date | Dayjs | null | undefined

/** Older iOS parses a date with a zone only in ISO form, with a "T" before the time. */
const normalize = (value: DateInput) =>
  typeof value === 'string' ? value.replace(/^(\d{4})[/-](\d\d)[/-](\d\d) /, '$1-$2-$3T') : (value ?? null)

/**
 * Parses a server date ("2026/03/01 09:30", "2026-03-01T09:30:00+08:00") or a timestamp. A text without a zone is
 * device time. A missing value gives an invalid date, not the current time.
 */
export const parseDate = (value: DateInput) => dayjs(normalize(value))

/**
 * When a deadline passes, as a timestamp. One without a time of day, or at midnight, includes its whole day. Without a
 * date, NaN.
 */
export function dueTimeOf(deadline: string | null | undefined) {
  const date = parseDate(deadline)
  return (date.isSame(date.startOf('day')) ? date.endOf('day') : date).valueOf()
}

/** Formats by a dayjs pattern ("YYYY/MM/DD HH:mm", "YYYY[年]MM[月]DD[日]"). A missing or invalid date gives "". */
export function formatDate(value: DateInput, pattern: string) {
  const date = parseDate(value)
  return date.isValid() ? date.format(pattern) : ''
}

/**
 * Like `formatDate`, but at a fixed UTC offset ("08:00:00", "-03:30"), Taiwan's by default, wherever the device is.
 * A text without a zone is UTC. "Z" in the pattern prints the offset as "+08:00".
 */
export function formatAtOffset(value: DateInput, pattern: string, offset = '08:00') {
  const sign = offset.startsWith('-') ? '-' : '+'
  const [hours = '00', minutes = '00'] = offset.replace(/^[+-]/, '').split(':')
  // dayjs's own utcOffset() is an hour off around the device's daylight saving changes.
  const shifted = dayjs
    .utc(normalize(value))
    .add((sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes)), 'minute')
  return formatDate(shifted, pattern.replace('Z', `[${sign}${hours}:${minutes}]`))
}
