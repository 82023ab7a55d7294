import { watch } from 'vue'
import { parseRecord, storePlain } from '@/base/storage'
import { evChargingActiveObjects, getEvChargingOrdersById, type ChargingActiveObjects } from '../endpoints/charging'
import { askHost, dataOf, rethrow } from '../http'
import { memberId } from '../session/membership'
import { memberState, shared } from '../store/state'
import { forgetSent, sentAbout } from './sent'

type ChargeOrder = Partial<NonNullable<ChargingActiveObjects['Order']>>

const key = 'chargeOrder'

/** The running charge. Kept until it has ended, because the server lists it late and drops it early. */
export const useRunningCharge = shared(() => {
  const [order, setOrder] = memberState<ChargeOrder | undefined>(undefined)
  setOrder(parseRecord<ChargeOrder>(localStorage.getItem(key)) ?? undefined)
  watch(
    () => order.value?.OrderId,
    (OrderId) => (OrderId === undefined ? localStorage.removeItem(key) : storePlain(key, { OrderId })),
    { flush: 'sync' },
  )
  return { order, setOrder }
})

/** For `sendOnce`: a member has one charge at a time. */
export const startSubject = 'charge start'

/** For how long a charge may begin whose start has no answer. */
const longestStart = 5 * 60_000

const openStarts = () => sentAbout([startSubject]).filter(({ sender }) => sender === memberId())

/** Whether a charge was started that the server may still come to list. */
export const isStartOpen = () => openStarts().some(({ sentAt }) => Date.now() - sentAt < longestStart)

/** The value of `Status` of an order that has ended with a record. Higher ones have ended without. */
export const finishedOrder = 6

/**
 * Reads the member's charge, with `lastOrder` while the server doesn't list the one that is known. After many such reads
 * the caller gives up on it: a charge that never ends has never begun.
 */
export async function readCharge({ givesUp }: { givesUp: boolean }) {
  const active = (await evChargingActiveObjects()).Data ?? {}
  if (active.Order) for (const { key } of openStarts()) forgetSent(key)
  const known = useRunningCharge().order
  if (known?.OrderId === undefined || active.Order || givesUp) return { active }
  const notListed = { Status: 0 }
  const lastOrder = await askHost(getEvChargingOrdersById(known.OrderId).then(dataOf), {
    yes: (order) => (order.Status > finishedOrder ? undefined : order),
    no: () => (known.OrderStatus === undefined ? notListed : undefined),
    unknown: rethrow,
  })
  return { active, lastOrder }
}
