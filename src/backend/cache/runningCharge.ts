import { watch } from 'vue'
import { parseRecord, storePlain } from '@/base/storage'
import { evChargingActiveObjects, getEvChargingOrdersById } from '../endpoints/charging'
import { askHost, dataOf, rethrow, type Id } from '../http'
import { memberState, shared } from '../store/state'
import { day } from './sent'

/** A start that was sent, until the server lists the charge. */
interface ChargeStart {
  sentAt: number
  /** Unknown until the server has accepted it. */
  OrderId?: Id
}

const key = 'chargeOrder'

export const useChargeStart = shared(() => {
  const [start, setStart] = memberState<ChargeStart | undefined>(undefined)
  setStart(parseRecord<ChargeStart>(localStorage.getItem(key)) ?? undefined)
  watch(start, (sent) => (sent ? storePlain(key, sent) : localStorage.removeItem(key)), { flush: 'sync' })
  return { start, setStart }
})

/** For how long a charger can take to start. */
const longestStart = 5 * 60_000

/** `Status` of an order: 3 charging, 4 stopping, 5 stopped but still plugged in. Higher ones have ended without a record. */
const [charging, finished] = [3, 6]

/** What has become of a charge that the server doesn't list. */
export type Unlisted = 'starting' | 'notStarted' | 'running'

function judge(status: number, age: number): Unlisted | undefined {
  if (status >= charging && status < finished) return 'running'
  if (status === finished || age > day) return undefined
  return status < charging && age < longestStart ? 'starting' : 'notStarted'
}

/**
 * Reads the member's charge. The server lists it late and drops it early, so it is also asked for the order that the page
 * has `shown`, or that was started last.
 */
export async function readCharge(shown?: Id) {
  const active = (await evChargingActiveObjects()).Data ?? {}
  const { start } = useChargeStart()
  const age = Date.now() - (start?.sentAt ?? 0)
  if (active.Order || (shown === undefined && age > day)) return { active }
  const OrderId = shown ?? start?.OrderId
  const status =
    OrderId === undefined
      ? 0
      : await askHost(getEvChargingOrdersById(OrderId).then(dataOf), {
          yes: ({ Status }) => Status,
          no: () => 0,
          unknown: rethrow,
        })
  return { active, OrderId, unlisted: judge(status, age), isFinished: status === finished }
}
