import { Format, timeOf } from '@/base/formats'
import { language } from '@/i18n/messages'

/**
 * "2026/03/01 週日" (in English "2026/03/01 Sun"), or "2026/03/01 週日 09:30" with `time`. A missing or invalid date
 * gives "".
 */
export function orderDate(date: string | number | null | undefined, { time = false } = {}) {
  const value = new Date(typeof date === 'number' ? date : timeOf(date))
  if (Number.isNaN(value.getTime())) return ''
  const weekday = value.toLocaleDateString(language.value === 'en' ? 'en' : 'zh-TW', { weekday: 'short' })
  const day = `${Format(value, 'yyyy/MM/dd')} ${weekday}`
  return time ? `${day} ${Format(value, 'HH:mm')}` : day
}
