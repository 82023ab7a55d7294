export type BillStatus = 'paid' | 'overdue' | 'pending' | 'not-overdue'

interface Debt {
  isPaid: boolean
  /** It was paid from here, or somebody of the household says so, but the host hasn't booked the payment. */
  isPending?: boolean
  dueAt: number
}

/**
 * For the bills of all hosts, in lists as on their own pages. A pending bill can become overdue. Without `now`, no bill
 * is: a list's tag leaves that to the due date beside it.
 */
export function billStatus({ isPaid, isPending, dueAt }: Debt, now = 0): BillStatus {
  if (isPaid) return 'paid'
  if (now > dueAt) return 'overdue'
  return isPending ? 'pending' : 'not-overdue'
}
