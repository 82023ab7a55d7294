import { formatDate } from '@/base/dates'
import { maskedPhone } from '@/shell/forms/fields'

/** "0912345678" as "0912***678", or with a country code as "(+886) 912***678". */
export function formattedPhone(phone: string | null, countryCode: string, isMasked: boolean) {
  if (!phone) return ''
  const shown = isMasked ? maskedPhone(phone.slice(0, 11)) : phone
  return countryCode ? `(${countryCode}) ${shown.slice(1, 10)}` : shown
}

/** An empty text for a missing date, and for the year 1, by which the hosts mean none. */
export const formatOrderDate = (date: string | null | undefined, pattern: string) =>
  date?.startsWith('0001') ? '' : formatDate(date, pattern)
