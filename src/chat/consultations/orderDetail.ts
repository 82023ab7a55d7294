import { Format, timeOf } from '@/base/formats'

/** Rows under the categories that they name, in the order in which those first occur. */
export function assortOption<Row extends { category_name: string }>(rows: Row[]) {
  const groups = new Map<string, Row[]>()
  for (const row of rows) groups.set(row.category_name, [...(groups.get(row.category_name) ?? []), row])
  return Array.from(groups, ([category_name, items]) => ({ category_name, items }))
}

/** "0912345678" as "0912***678", or with a country code as "(+886) 912***678". */
export function formattedPhone(phone: string, countryCode: string, isMasked: boolean) {
  const shown = isMasked ? `${phone.slice(0, 4)}***${phone.slice(7, 11)}` : phone
  return countryCode ? `(${countryCode}) ${shown.slice(1, 10)}` : shown
}

/** An empty text for a missing date, and for the year 1, by which the hosts mean none. */
export function formatOrderDate(date: string | null | undefined, pattern: string) {
  const time = date?.startsWith('0001') ? NaN : timeOf(date)
  return Number.isNaN(time) ? '' : Format(new Date(time), pattern)
}
