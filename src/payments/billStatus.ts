export type BillStatus = 'paid' | 'overdue' | 'pending' | 'not-overdue'

interface Debt {
  isPaid: boolean
  /** It was paid from here, and the host hasn't booked the payment. */
  isBeingBooked?: boolean
  /** Somebody of the household says that it was paid. */
  isMarked?: boolean
  dueAt: number
}

/**
 * For the bills of all hosts, in lists as on their own pages. A marked bill can become overdue. Without `now`, no bill is:
 * a list's tag leaves that to the due date beside it.
 */
export function billStatus({ isPaid, isBeingBooked, isMarked, dueAt }: Debt, now = 0): BillStatus {
  if (isPaid) return 'paid'
  if (isBeingBooked) return 'pending'
  if (now > dueAt) return 'overdue'
  return isMarked ? 'pending' : 'not-overdue'
}
