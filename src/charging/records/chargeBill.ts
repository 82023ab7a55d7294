import { ref } from 'vue'
import type { Id } from '@/backend/http'

/** Counts the payments that may have changed a bill, so that an open list of records reloads. */
export const paymentCount = ref(0)

/** How often a bill is looked for that is still being written. */
export const timeToWriteBill = 10_000

/** How the bill of a charge is settled. */
const paid = 10
const waived = 11
const withManagementFee = 12

type BillStatus = number | null | undefined

export const isPaid = (status: BillStatus) => status === paid
export const isWithManagementFee = (status: BillStatus) => status === withManagementFee

/** For `payOnce`. */
export const paymentSubject = (orderId: Id) => `charge ${orderId}`

/** A bill that is still being written has no status, and isn't unpaid yet. */
export const isUnpaid = (status: BillStatus) => !!status && ![paid, waived, withManagementFee].includes(status)
