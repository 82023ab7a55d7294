import { startOfDay, timeOf } from '@/base/dates'
import type { BonusInfo } from '@/backend/store/session'

/** 1,234.5: unlike prices, points can have decimals. */
export const formatPoint = (value: unknown) => (Number(value) || 0).toLocaleString('en-US')

const daysOfNotice = 90

/** The points that expire first, if that is within 90 days. After that day there is no banner, even with later batches. */
export function expiringBatch(batches: BonusInfo['Bonus'], now: number) {
  const dated = batches.filter(({ ValidDate }) => ValidDate)
  const [first] = dated.sort((a, b) => timeOf(a.ValidDate) - timeOf(b.ValidDate))
  if (!first) return null
  const end = startOfDay(first.ValidDate)
  return startOfDay(now) <= end && end <= startOfDay(now, daysOfNotice) ? first : null
}
