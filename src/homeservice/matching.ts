import { formatDate } from '@/base/dates'
import type { MatchRequest } from '@/backend/endpoints/vendors'
import type { Id } from '@/backend/http'
import { slotHours } from './booking/timeRules'
import { useServiceStore } from './serviceStore'
import { noBooking } from './serviceRecord'

// Vendor matching: the back end looks for service staff who can come at the time that the buyer wants.

export const matchStatuses = {
  searching: 1,
  /** The buyer has to choose among the results. */
  found: 2,
  timedOut: 3,
  rejected: 5,
  nobody: 6,
  /** The app's own status for a matching request that failed. */
  requestFailed: 7,
} as const

const byKindOfDay = 10

interface Order {
  supplier_id: number
  ServiceTypeId: number
}

export function canBeMatched({ supplier_id, ServiceTypeId }: Order) {
  const { householdApplianceSupplier, householdApplianceServiceTypeId } = useServiceStore()
  return householdApplianceSupplier.includes(supplier_id) && householdApplianceServiceTypeId.includes(ServiceTypeId)
}

export const needsMatching = (order: Order, timeType: number) => canBeMatched(order) && timeType !== noBooking

export interface WantedTime {
  timeType: number
  /** 1 morning, 2 afternoon, 4 evening, 7 any */
  slot?: number
  /** 1 weekdays, 2 weekends, anything else either */
  dayKind?: number
  date: string
  /** Dates with a time of day. */
  start?: string
  end?: string
}

const anyTime = 7

function hoursOf(slot = 0) {
  const hours = slotHours.get(slot)
  if (!hours) throw new Error(`Unknown time slot ${slot}`)
  return hours
}

function specifyTime({ slot, dayKind }: WantedTime) {
  const hours = hoursOf(slot)
  if (dayKind === 1 || dayKind === 2) return [{ IsWeekend: dayKind === 2, ...hours }]
  return slot === anyTime ? null : [false, true].map((IsWeekend) => ({ IsWeekend, ...hours }))
}

function timesOfDay({ timeType, slot, start = '', end = '' }: WantedTime) {
  const endOfDay = '23:30'
  if (timeType === 1) return [`${hoursOf(slot).StartHour}:00`, `${hoursOf(slot).EndHour}:00`]
  if (timeType === 2) return ['00:00', endOfDay]
  if ([3, 5, 7].includes(timeType)) return [formatDate(start, 'HH:mm'), endOfDay]
  if ([4, 6, 8].includes(timeType)) return [formatDate(start, 'HH:mm'), formatDate(end, 'HH:mm')]
}

function specifyDate(time: WantedTime) {
  const day = formatDate(time.date, 'YYYY/MM/DD')
  const times = timesOfDay(time)
  return times ? [{ Date: day, StartTime: `${day} ${times[0]}`, EndTime: `${day} ${times[1]}` }] : []
}

/** Throws for a slot that has no hours. */
export const matchRequest = (OrderId: Id, SupplierId: number, time: WantedTime): MatchRequest => ({
  OrderId,
  SendJobInSpecifyRange: false,
  SupplierId,
  ...(time.timeType === byKindOfDay ? { SpecifyTime: specifyTime(time) } : { SpecifyDate: specifyDate(time) }),
})
