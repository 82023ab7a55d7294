import { communityOffset } from '@/i18n/communityClock'
import { languages } from '@/i18n/languages'
import { language } from '@/i18n/messages'

// Hosts write the community's time, and its gates, offices and vendors go by it. So these functions read and show that
// time wherever the phone is. Only those with "phone" in their name go by the phone's clock.

export type DateInput = string | number | Date | null | undefined

const dayLength = 86_400_000

const sentDate = /^(\d{4})[/-](\d\d?)[/-](\d\d?)(?:[T ]+(\d\d?):(\d\d)(:\d\d)?(\.\d{1,3})?\d*)? *(Z|[+-]\d\d:?\d\d)?$/

/** Rewrites a text as ISO, the only form that older iOS reads with a zone. */
function parse(value: DateInput, zone: string) {
  if (typeof value !== 'string') return Number(value ?? NaN)
  const [match, year, month = '', day = '', hour = '0', minute = '00', second = ':00', fraction = '', ownZone = zone] =
    sentDate.exec(value.trim()) ?? []
  if (!match) return Date.parse(value)
  const date = `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`
  const offset = ownZone.replace(/(\d\d):?(\d\d)$/, '$1:$2')
  return Date.parse(`${date}T${hour.padStart(2, '0')}:${minute}${second}${fraction}${offset}`)
}

const tokens = /\[(.*?)\]|YYYY|yyyy|MM?|DD?|dd|HH?|hh?|mm?|ss?|SSS|TT|A|W/g

/** Writes what a clock shows that is ahead of UTC by `offset` milliseconds. */
function write(time: number, pattern: string, offset: number) {
  const clock = new Date(time + offset)
  if (Number.isNaN(clock.getTime())) return ''
  const hour = clock.getUTCHours()
  const values: Record<string, number | string> = {
    Y: clock.getUTCFullYear(),
    M: clock.getUTCMonth() + 1,
    D: clock.getUTCDate(),
    H: hour,
    h: hour % 12 || 12,
    m: clock.getUTCMinutes(),
    s: clock.getUTCSeconds(),
    S: clock.getUTCMilliseconds(),
    T: hour < 12 ? '上午' : '下午',
    A: hour < 12 ? 'AM' : 'PM',
    W: '日一二三四五六'.charAt(clock.getUTCDay()),
  }
  return pattern.replace(tokens, (token, literal: string | undefined) => {
    const letter = token.charAt(0)
    const value = values[/[yd]/.test(letter) ? letter.toUpperCase() : letter] ?? ''
    return literal ?? (typeof value === 'string' ? value : String(value).padStart(token.length, '0'))
  })
}

/** The timestamp of a date; NaN without one. A text without a zone ("2026-03-01 09:30:00") is community time. */
export const timeOf = (value: DateInput) => parse(value, '+08:00')

/**
 * Formats by a pattern: "YYYY/MM/DD HH:mm:ss", "M/D", "h:mm A", "TT hh:mm" (上午 09:30), "週W" (週日). Plain text with such
 * letters stands in brackets. A missing or invalid date gives "".
 */
export const formatDate = (value: DateInput, pattern: string) => write(timeOf(value), pattern, communityOffset)

/** The month or weekday in the app's language, such as "Jan" or "週日". */
export const dateWord = (value: DateInput, part: { month: 'short' } | { weekday: 'short' }) =>
  new Date(timeOf(value) + communityOffset).toLocaleDateString(languages[language.value].locale, {
    ...part,
    timeZone: 'UTC',
  })

/**
 * A day without its year: "4 Jan", as "01/04" is two different days to two readers. Only Chinese has "01/04", or what
 * `inChinese` says.
 */
export function shortDate(value: DateInput, inChinese = formatDate(value, 'MM/DD')) {
  const day = formatDate(value, 'D')
  return day && language.value !== 'zhTW' ? `${day}\u00a0${dateWord(value, { month: 'short' })}` : inChinese
}

/** The timestamp of midnight, on that day or so many days later. */
export const startOfDay = (value: DateInput, daysLater = 0) =>
  Math.floor((timeOf(value) + communityOffset) / dayLength + daysLater) * dayLength - communityOffset

/** 0 for Sunday to 6 for Saturday. */
export const weekdayOf = (value: DateInput) => new Date(timeOf(value) + communityOffset).getUTCDay()

/** When a deadline passes. One without a time of day, or at midnight, includes its whole day. Without a date, NaN. */
export function dueTimeOf(deadline: string | null | undefined) {
  const time = timeOf(deadline)
  return time === startOfDay(time) ? startOfDay(time, 1) - 1 : time
}

/**
 * Like `formatDate`, but at a UTC offset ("08:00:00", "-03:30"), and a text without a zone is UTC. "Z" in the pattern
 * prints the offset as "+08:00".
 */
export function formatAtOffset(value: DateInput, pattern: string, offset = '08:00') {
  const sign = offset.startsWith('-') ? '-' : '+'
  const [hours = '00', minutes = '00'] = offset.replace(/^[+-]/, '').split(':')
  const ahead = (Number(hours) * 60 + Number(minutes)) * 60_000
  const withOffset = pattern.replace('Z', `[${sign}${hours}:${minutes}]`)
  return write(parse(value, 'Z'), withOffset, sign === '-' ? -ahead : ahead)
}

/** A text without a zone is the phone's time. */
export const phoneTimeOf = (value: DateInput) => parse(value, '')

/** Like `formatDate`, but shows the time as the phone's clock does. */
export function formatPhoneTime(value: DateInput, pattern: string) {
  const time = timeOf(value)
  return write(time, pattern, -new Date(time).getTimezoneOffset() * 60_000)
}
