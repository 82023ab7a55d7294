import { listOf } from '@/base/data'
import { formatDate, startOfDay, timeOf } from '@/base/dates'
import { sentMinute } from '@/base/sentDates'
import type { LaundryProgress } from '@/backend/endpoints/logistics'
import type { WorkingDay } from '@/backend/endpoints/services'
import type { OrderDetail } from '@/backend/records/orders'
import { hostWord } from '@/i18n/hostWords'
import type { Step, StepLook } from '@/ui/status/steps'
import { isPendingPayment } from '../orderFacts'

type LaundryEntry = LaundryProgress['ProgressOverviews'][number]
export type WashedItem = LaundryProgress['ProgressBars'][number]

/** Both mean that the bag is waiting to be collected. */
const statuses = { collectionRequested: 10, awaitingCollection: 2 }

const only = (LaundryStatusName: string): LaundryEntry[] => [{ LaundryStatusId: 0, LaundryStatusName, Count: 0 }]

/** The words are the back end's own, so they stay Chinese in both languages. */
export function laundryOverview(order: OrderDetail, progress: LaundryProgress): LaundryEntry[] {
  const { PaymentStatus, Laundry } = order.CustomerOrders
  const entries = listOf(progress.ProgressOverviews)
  if (isPendingPayment(order)) return entries
  if (PaymentStatus.CanPay && !PaymentStatus.HasFullPayment) return only('訂單尚未付款')
  if (PaymentStatus.HasFullPayment && !Laundry?.HadNoticedSupplier) return only('尚未通知廠商取件')
  const requested = entries.find(({ LaundryStatusId: id }) => id === statuses.collectionRequested)
  const awaiting = entries.find(({ LaundryStatusId: id }) => id === statuses.awaitingCollection)
  if (!requested) return entries
  if (!awaiting)
    return entries.map((entry) => (entry === requested ? { ...entry, LaundryStatusName: '待取件' } : entry))
  return entries
    .filter((entry) => entry !== requested)
    .map((entry) => (entry === awaiting ? { ...entry, Count: awaiting.Count + requested.Count } : entry))
}

const currentLooks: Record<number, StepLook> = { 1: 'success', 2: 'error', 3: 'warning' }
const warning = 3

/** An item's steps, of which the current one is the last that has a time. */
export function washSteps(item: Pick<WashedItem, 'Statuses'>) {
  const steps = listOf(item.Statuses)
  const current = steps.findLast(({ DateTime }) => DateTime)

  function lookOf(step: (typeof steps)[number], place: number): StepLook {
    if (step !== current) {
      if (!step.Active) return 'next'
      const isRepeated = step.NodeType === warning && steps[place + 1]?.StautsName === current?.StautsName
      if (step.StautsName !== current?.StautsName || isRepeated) return 'past'
    }
    return currentLooks[step.NodeType] ?? 'success'
  }

  const list = steps.map((step, place): Step => ({
    title: hostWord(step.StautsName),
    look: lookOf(step, place),
    details: [sentMinute(step.DateTime)].filter(Boolean),
  }))
  return {
    list,
    current: current?.StautsName,
    /** The laundry changed what the item is washed as. */
    showsChange: current?.NodeType === warning,
  }
}

/** Until when today's collection can be requested: an hour before the courier starts. NaN without a start time. */
export const sameDayLimit = (startTime: string, now: number) =>
  startTime ? timeOf(`${formatDate(now, 'YYYY/MM/DD')} ${startTime}`) - 3_600_000 : NaN

/** A day on which the laundry works, except today after the limit. */
export function collectionDays(days: WorkingDay[], startTime: string, now: number) {
  const isTooLate = now >= sameDayLimit(startTime, now) + 60_000
  return days.map((day) => ({
    ...day,
    IsWork: day.IsWork && !(isTooLate && startOfDay(day.FeatureDate) === startOfDay(now)),
  }))
}

/** The day chosen with the order if the laundry works then, or else its first working day. */
export function preferredDay(days: WorkingDay[], ordered: string) {
  const working = days.filter(({ IsWork }) => IsWork)
  const chosen = working.find(({ FeatureDate }) => startOfDay(FeatureDate) === startOfDay(ordered))
  return (chosen ?? working[0])?.FeatureDate ?? ''
}
