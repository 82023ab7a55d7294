/*
 * Turns a promotion's two time strings into one line of text; one empty formatted time blanks the
 * whole period.
 */
import { formatDate } from '@/base/dates'
import type { Promotion } from '@/backend/records/services'

/** "2026/03/01 00:00~2026/03/31 23:59", or "" unless both times are known. */
export function promotionPeriod({ StartTimeStr, EndTimeStr }: Promotion) {
  const times = [StartTimeStr, EndTimeStr].map((time) => formatDate(time, 'YYYY/MM/DD HH:mm'))
  return times.every(Boolean) ? times.join('~') : ''
}
