/*
 * Sorts the phone-time hour into evening (18 to 5), morning (6 to 11) or afternoon (12 to 17).
 */
import { formatPhoneTime } from '@/base/dates'

const hourOf = (now: Date) => Number(formatPhoneTime(now, 'H'))

export const isNightAt = (now: Date) => hourOf(now) >= 18 || hourOf(now) <= 5

export const greetingAt = (now: Date) =>
  isNightAt(now) ? 'GoodEvening' : hourOf(now) < 12 ? 'GoodMorning' : 'GoodAfterNoon'
