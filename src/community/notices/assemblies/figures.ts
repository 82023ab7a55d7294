import { sentMinute } from '@/base/sentDates'
import type { AssemblySummary, ThresholdPair } from '@/backend/endpoints/assemblies'
import { t } from './texts'

/** What attendance and votes are counted in: households or ownership area. */
export type Measure = 'tablet' | 'area'

/** Rounds to two decimals, without trailing zeros. */
export const twoDecimals = (value?: number | null) => Number((value ?? 0).toFixed(2))

/** "2026/03/01 09:30", followed by the separator and the end time if there is one. */
export function meetingTime({ startAt, dueAt }: Pick<AssemblySummary, 'startAt' | 'dueAt'>, separator: string) {
  const start = sentMinute(startAt)
  return dueAt ? start + separator + dueAt.slice(11, 16) : start
}

/** Both measures, unless the thresholds name only one. A secret ballot counts only households. */
export function measuresOf(pair?: ThresholdPair | null, isAnonymous = false): Measure[] {
  if (isAnonymous || (pair?.tabletThreshold && !pair.areaThreshold)) return ['tablet']
  return pair?.areaThreshold && !pair.tabletThreshold ? ['area'] : ['tablet', 'area']
}

function requiredRatio(pair?: ThresholdPair | null) {
  const threshold = pair?.tabletThreshold ?? pair?.areaThreshold
  return threshold && (threshold.thresholdRatio * 100).toFixed(2)
}

/** "≥50.00%", or a dash without a threshold. */
export function atLeast(pair?: ThresholdPair | null) {
  const ratio = requiredRatio(pair)
  return ratio ? `≥${t('AssemblyDashboard.Percent', { percent: ratio })}` : '-'
}

/** The middle of the sentence that explains a threshold; null without one. */
export function thresholdLine(pair?: ThresholdPair | null, { isAnonymous = false } = {}) {
  const ratio = requiredRatio(pair)
  if (!pair || !ratio) return null
  const { tabletThreshold, areaThreshold } = pair
  const form = !tabletThreshold ? 3 : isAnonymous || !areaThreshold ? 2 : 1
  const tablet = Math.ceil(tabletThreshold?.threshold ?? 0)
  const area = twoDecimals(areaThreshold?.threshold)
  return {
    leadIn: t(`AssemblyDashboard.Threshold${form}`),
    value: t(`AssemblyDashboard.ThresholdValue${form}`, { ratio, tablet, area }),
  }
}

/** The share of those present, in percent and as text. */
export function attendanceShare(registered: number, total: number) {
  const percent = total > 0 && registered > 0 ? (registered / total) * 100 : 0
  const isTiny = percent > 0 && percent <= 0.01
  const text = isTiny
    ? t('AssemblyDashboard.TinyShare')
    : t('AssemblyDashboard.Percent', { percent: percent.toFixed(2) })
  return { percent, text }
}
