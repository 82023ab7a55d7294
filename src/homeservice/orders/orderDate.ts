import { dateWord, formatDate, type DateInput } from '@/base/dates'

/**
 * "2026/03/01 週日", or in English "2026/03/01 Sun"; with `time`, "2026/03/01 週日 09:30". A missing or invalid date
 * gives "".
 */
export function orderDate(date: DateInput, { time = false } = {}) {
  const day = formatDate(date, 'YYYY/MM/DD')
  return day && [day, dateWord(date, { weekday: 'short' }), time && formatDate(date, 'HH:mm')].filter(Boolean).join(' ')
}
