import { defineStore } from 'pinia'
import { watch } from 'vue'
import { phoneTimeOf } from '@/base/dates'
import { parseRecord, storePlain } from '@/base/storage'
import { evChargingActiveObjects, getEvChargingOrders, getEvChargingOrdersById } from '../endpoints/charging'
import { askHost, dataOf, isNotFound, listFrom, rethrow, type Id } from '../http'
import { memberRef } from '../store/state'
import { day } from './sent'

/** A start that was sent, until the server lists the charge. */
interface ChargeStart {
  sentAt: number
  ConnectorSn: string
  /** Unknown until the server has accepted it. */
  OrderId?: Id
}

const key = 'chargeOrder'

export const useChargeStart = defineStore('chargeStart', () => {
  const start = memberRef<ChargeStart | undefined>(undefined)
  start.value = parseRecord<ChargeStart>(localStorage.getItem(key)) ?? undefined
  watch(start, (sent) => (sent ? storePlain(key, sent) : localStorage.removeItem(key)), { flush: 'sync' })
  return { start }
})

/** `Status` of an order: 3 charging, 4 stopping, 5 stopped but still plugged in. Higher ones have ended without a record. */
const [charging, finished, givenUp] = [3, 6, 7]

/** A charger takes a minute or two to start. After this time, the server knows the order if there is one. */
const longestStart = 5 * 60_000

/** What is known of a charge that the server doesn't list. */
export type Unlisted = 'unconfirmed' | 'notStarted' | 'running' | 'finished'

function judge(status: number, isExpected: boolean): Unlisted | undefined {
  if (status < charging) return isExpected ? 'unconfirmed' : undefined
  if (status < finished) return 'running'
  if (status === finished) return 'finished'
  return isExpected ? 'notStarted' : undefined
}

/** Finds the record of a charge whose start had no answer: the last one at its charger, if that has ended since. */
async function findRecord({ ConnectorSn, sentAt }: ChargeStart) {
  const records = listFrom(await getEvChargingOrders({ Offset: 0, MaxCount: 10 }))
  const last = records.find((record) => record.ConnectorSn === ConnectorSn)
  if (!last) return undefined
  const { FinishTime } = dataOf(await getEvChargingOrdersById(last.OrderId))
  return phoneTimeOf(FinishTime) > sentAt - 1000 ? last.OrderId : undefined // it has whole seconds
}

/**
 * Reads the member's charge. The server lists it late and drops it early, so it is also asked for the order that the page
 * has `shown`, or that was started last.
 */
export async function readCharge(shown?: Id) {
  const active = (await evChargingActiveObjects()).Data ?? {}
  if (active.Order) return { active }
  const { start } = useChargeStart()
  const age = Date.now() - (start?.sentAt ?? 0)
  const expected = age < day ? start : undefined
  const OrderId = shown ?? expected?.OrderId ?? (expected && (await findRecord(expected)))
  const status =
    OrderId === undefined
      ? 0
      : await askHost(getEvChargingOrdersById(OrderId).then(dataOf), {
          yes: ({ Status }) => Status,
          no: (refusal) => (isNotFound(refusal) && age > longestStart ? givenUp : 0),
          unknown: rethrow,
        })
  return { active, OrderId, unlisted: judge(status, expected !== undefined) }
}
