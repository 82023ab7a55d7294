import { parseDate } from '@/base/dates'
import type { BonusInfo } from '@/backend/store/session'

/** 1,234.5: unlike prices, points can have decimals. */
export const formatPoint = (value: unknown) => (Number(value) || 0).toLocaleString('en-US')

const daysOfNotice = 90

/** The points that expire first, if that is within 90 days. After that day there is no banner, even with later batches. */
export function expiringBatch(batches: BonusInfo['Bonus'], now: number) {
  const dated = batches.filter(({ ValidDate }) => ValidDate)
  const [first] = dated.sort((a, b) => parseDate(a.ValidDate).valueOf() - parseDate(b.ValidDate).valueOf())
  if (!first) return null
  // Midnights are an hour more or less apart when the clocks change.
  const days = parseDate(first.ValidDate).startOf('day').diff(parseDate(now).startOf('day'), 'day', true)
  return Math.round(days) >= 0 && Math.round(days) <= daysOfNotice ? first : null
}
