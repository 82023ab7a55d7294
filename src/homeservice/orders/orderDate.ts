import { Format, timeOf } from '@/base/formats'

/** "2026/03/01 週日", or "2026/03/01 週日 09:30" with `time`. A missing or invalid date gives "". */
export function orderDate(date: string | number | null | undefined, { time = false, week = '週' } = {}) {
  const value = new Date(typeof date === 'number' ? date : timeOf(date))
  if (Number.isNaN(value.getTime())) return ''
  const day = `${Format(value, 'yyyy/MM/dd')} ${week}${Format(value, 'W')}`
  return time ? `${day} ${Format(value, 'HH:mm')}` : day
}
