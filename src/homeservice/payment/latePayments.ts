import type { Id } from '@/backend/http'
import { memberState } from '@/backend/store/state'

/** The amounts that were reported as paid, by order. The back end books them late, and they must not be paid again. */
const [amounts] = memberState<Partial<Record<string, number>>>({})

export const reportPayment = (orderId: Id, amount: number) => void (amounts.value[orderId] = amount)

/** Whether the amount that is still due has just been paid. `canPay` is what the back end says of the order. */
export function isBeingBooked(orderId: Id, canPay: boolean, due: number) {
  if (!canPay) amounts.value[orderId] = undefined // booked, so whatever is due later is new
  return canPay && amounts.value[orderId] === due
}
