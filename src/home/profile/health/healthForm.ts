import type { PersonalInfo } from '@/backend/session/membership'

/** Keeps at most three digits and one decimal. */
export function cleanHeight(text: string) {
  const [whole = '', fraction] = text.replace(/[^\d.]/g, '').split('.')
  return whole.slice(0, 3) + (fraction === undefined ? '' : `.${fraction.slice(0, 1)}`)
}

export const heightOf = (info: PersonalInfo | null) => cleanHeight(String(info?.Height ?? ''))

/** The servers' two ways to say "no birthday". */
const unsetDates = ['0001-01-01', '1901-01-01']

/** The birthday as YYYY-MM-DD; empty if it isn't set. */
export function birthdayOf(stored?: string | null) {
  const date = (stored ?? '').slice(0, 10)
  return unsetDates.includes(date) ? '' : date
}
