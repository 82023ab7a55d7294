/*
 * Turns the fields of a facility into display texts and decides whether a day can be booked. The
 * functions keep no state of their own. The opening hours text and the date check both rely on
 * `openDays`, and the time unit and cancellation texts both go through `duration`.
 */
import { startOfDay, weekdayOf, type DateInput } from '@/base/dates'
import type { FacilityEntry } from '@/backend/endpoints/facilities'
import { t, tList } from './texts'

/**
 * The order matters: the patterns, the weekday names and `weekdayIndex` all count from Monday.
 */
const weekdays = ['w_mon', 'w_tue', 'w_wed', 'w_thu', 'w_fri', 'w_sat', 'w_sun'] as const
type Week = Pick<FacilityEntry, (typeof weekdays)[number]>

/** Seven flags, Monday first. */
const openDays = (facility: Week) => weekdays.map((day) => facility[day] !== 'none')

/** 0 for Monday to 6 for Sunday. */
export const weekdayIndex = (date: DateInput) => (weekdayOf(date) + 6) % 7

export function formatOpenTime(facility: Week) {
  const isOpen = openDays(facility)
  // As digits, the common weeks can be compared in one go. Others, such as '1010100', are worded
  // day by day.
  const pattern = isOpen.map(Number).join('')
  if (pattern === '1111111') return t('FacilityList.MonToSunOpen')
  if (pattern === '1111100') return `${t('FacilityList.MonToFri')} ${t('FacilityList.Open')}`
  if (pattern === '0000011') return `${t('FacilityList.Weekends')} ${t('FacilityList.Open')}`
  if (pattern === '0000000') return t('FacilityList.Closed')
  // Names and flags are matched by index, so the translated list has to start on Monday too.
  const names = tList('FacilityList.Week').filter((_, day) => isOpen[day])
  return t('FacilityList.EveryWeekOpen', { week: names.join(t('General.ListSeparator')) })
}

/** Why the date can't be booked; undefined if it can. */
export function dateRefusal(facility: Week & Pick<FacilityEntry, 'res_allowTime'>, date: DateInput, now: DateInput) {
  // Both sides are cut to the start of the day, so an earlier hour of today still passes.
  if (startOfDay(date) < startOfDay(now)) return t('FacilityDetail.ChooseCorrectDate')
  // The last day itself can be booked. An empty limit never makes this comparison true, so it sets
  // no last day.
  if (startOfDay(date) > startOfDay(facility.res_allowTime)) return t('FacilityDetail.OverReservationDate')
  // Two ways of counting meet here: the flags start on Monday, while the text is keyed by
  // `weekdayOf`, which has Sunday as 0. A Monday reads flag 0 and text 1.
  if (!openDays(facility)[weekdayIndex(date)])
    return t(`FacilityDetail.Week2[${weekdayOf(date)}]`) + t('FacilityDetail.NotOpen')
}

export const formatExchangeType = ({ immed_point }: FacilityEntry) =>
  t(immed_point ? 'FacilityDetail.PointExchangeType1' : 'FacilityDetail.PointExchangeType2')

/**
 * Rule 0 ignores the price, rules 1 to 4 put it before their own unit, and other rules give an
 * empty text. A null price counts as 0.
 */
export function formatPointUnit({ point, res_pointRule: rule }: FacilityEntry) {
  if (rule === 0) return t('FacilityDetail.DeductPointUnit0')
  return rule === 1 || rule === 2 || rule === 3 || rule === 4
    ? String(point || 0) + t(`FacilityDetail.DeductPointUnit${rule}`, { count: point || 0 })
    : ''
}

function duration(minutes: number, prefix: '' | 'Every') {
  const hour = Math.floor(minutes / 60)
  const minute = minutes % 60
  // 45 has no full hour and is worded in minutes alone, 120 leaves no minutes and is worded in
  // hours, and 90 gives hour 1 and minute 30, which needs both.
  const unit = !hour ? 'HalfHour' : minute ? 'HourAndAHalf' : 'Hour'
  return t(`FacilityDetail.${prefix}${unit}`, { hour, minute })
}

export const formatTimeUnit = (minutes: number) => duration(minutes || 30, 'Every')

export function formatCancelInfo({
  res_cancelTime: minutes,
  return_point: refunds,
}: Pick<FacilityEntry, 'res_cancelTime' | 'return_point'>) {
  // Agrees with `classifyRecord`, where a deadline of 0 never allows cancelling.
  if (!minutes) return { title: t('FacilityDetail.CancelInfoType1'), text: t('FacilityDetail.CancelInfoText1') }
  // Has to be handled before `duration`, which would split -1 into hour -1 and minute -1.
  if (minutes === -1) {
    const key = refunds ? 'FacilityDetail.CancelInfoText2' : 'FacilityDetail.CancelInfoText3'
    return {
      title: t('FacilityDetail.CancelInfoType2'),
      text: t(key, { cancelTime: t('FacilityDetail.ByReservationTime') }),
    }
  }
  const cancelTime = duration(minutes, '')
  const key = refunds ? 'FacilityDetail.CancelInfoText2' : 'FacilityDetail.CancelInfoText4'
  return { title: cancelTime, text: t(key, { cancelTime }) }
}

/** Plain text, in which offices also use markup. A "<" that begins no complete tag is shown. */
export const formatIntroduction = (text: string) =>
  text.replace(/<(?!\/?[a-z][^<>]*>|!--)/gi, '&lt;').replace(/\r?\n/g, '<br>')

/** One row per hour, with seven flags from Monday on. */
export const parseTimeTable = (text: string | null) =>
  (text ?? '')
    .split(';')
    .filter(Boolean)
    .map((row) => row.split(',').map((flag) => flag === '1'))
