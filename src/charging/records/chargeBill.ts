import { ref } from 'vue'
import { sentPayment } from '@/backend/cache/sentPayments'
import type { Id } from '@/backend/http'

/** Counts the payments that may have changed a bill, so that an open list of records reloads. */
export const paymentCount = ref(0)

/** How the bill of a charge is settled. */
const paid = 10
const waived = 11
const withManagementFee = 12

type BillStatus = number | null | undefined

export const isPaid = (status: BillStatus) => status === paid
export const isWithManagementFee = (status: BillStatus) => status === withManagementFee

/** For `reportPayment`. A charge is always paid in full, so the amount is left at 0. */
export const paymentKey = (orderId: Id) => `charge ${orderId}`

/** A bill that is still being written has no status, and isn't unpaid yet. */
export const isUnpaid = (orderId: Id, status: BillStatus) =>
  !!status && ![paid, waived, withManagementFee].includes(status) && sentPayment(paymentKey(orderId), 0) !== 'paid'
