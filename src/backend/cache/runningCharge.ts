import { watch } from 'vue'
import { parseRecord, storePlain } from '@/base/storage'
import { evChargingActiveObjects, getEvChargingOrdersById, type ChargingActiveObjects } from '../endpoints/charging'
import { askHost, dataOf, rethrow } from '../http'
import { memberState, shared } from '../store/state'
import { day } from './sent'

/** The member's charge, from when its start is sent until it has ended. The server lists it late and drops it early. */
interface RunningCharge extends Partial<NonNullable<ChargingActiveObjects['Order']>> {
  /** Its start was sent, and the server hasn't said that it charges. */
  isStarting?: boolean
  /** When its start was sent, or the server stopped listing it. Undefined while it is listed. */
  unlistedSince?: number
}

const key = 'chargeOrder'

export const useRunningCharge = shared(() => {
  const [order, setOrder] = memberState<RunningCharge | undefined>(undefined)
  setOrder(parseRecord<RunningCharge>(localStorage.getItem(key)) ?? undefined)
  function keep(charge?: RunningCharge) {
    if (!charge) return localStorage.removeItem(key)
    const { OrderId, isStarting, unlistedSince } = charge
    storePlain(key, { OrderId, isStarting, unlistedSince })
  }
  watch(order, keep, { flush: 'sync' })
  return { order, setOrder }
})

/** For how long a charge can be missing from the server's list. */
const longestGap = 5 * 60_000

/** `Status` of an order: 3 charging, 4 stopping, 5 stopped but still plugged in. Higher ones have ended without a record. */
const finished = 6

/** What became of a charge that the server doesn't list. */
export type Unlisted = 'starting' | 'notStarted' | 'running' | 'finished'

function judge({ isStarting, unlistedSince = 0 }: RunningCharge, status: number): Unlisted | undefined {
  const gap = Date.now() - unlistedSince
  if (status === finished) return 'finished'
  if (isStarting && gap < longestGap && status < finished) return 'starting'
  if (isStarting) return gap < day ? 'notStarted' : undefined
  return gap < longestGap && status && status < finished ? 'running' : undefined
}

/** Reads the member's charge. Keep the `order` in `useRunningCharge`, if the answer still counts. */
export async function readCharge() {
  const active = (await evChargingActiveObjects()).Data ?? {}
  const known = useRunningCharge().order
  if (active.Order || !known) return { active, order: active.Order }
  const status =
    known.OrderId === undefined
      ? 0
      : await askHost(getEvChargingOrdersById(known.OrderId).then(dataOf), {
          yes: ({ Status }) => Status,
          no: () => 0,
          unknown: rethrow,
        })
  const isStarting = known.isStarting && (status < 3 || status > finished)
  const order: RunningCharge = { ...known, isStarting, unlistedSince: known.unlistedSince ?? Date.now() }
  const unlisted = judge(order, status)
  return { active, order: unlisted && order, unlisted }
}
