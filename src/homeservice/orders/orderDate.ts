import { Format, timeOf } from '@/base/formats'
import { languages } from '@/i18n/languages'
import { language } from '@/i18n/messages'

/**
 * "2026/03/01 週日", or in English "2026/03/01 Sun"; with `time`, "2026/03/01 週日 09:30". A missing or invalid date
 * gives "".
 */
export function orderDate(date: string | number | null | undefined, { time = false } = {}) {
  const value = new Date(typeof date === 'number' ? date : timeOf(date))
  if (Number.isNaN(value.getTime())) return ''
  const weekday = value.toLocaleDateString(languages[language.value].locale, { weekday: 'short' })
  const day = `${Format(value, 'YYYY/MM/DD')} ${weekday}`
  return time ? `${day} ${Format(value, 'HH:mm')}` : day
}
