import { sum } from '@/base/data'
import { dueTimeOf } from '@/base/dates'
import { isBeingBooked } from '@/backend/cache/sent'
import type { BillListRow } from '@/backend/endpoints/bills'
import type { Id } from '@/backend/http'
import { linkTo } from '@/shell/router/views'
import { billStatus } from '../billStatus'

export interface Receipt {
  way: string
  sn: string
  day: string
  /** 0 unless the resident paid it. */
  fee: number
  amount: number
}

/** A bill of either host. */
export interface Bill {
  /** 1 standard host, 2 bank-collection host. */
  origin: 1 | 2
  id: string
  /** The billing run; only the bank-collection host has it. */
  bulkId: string
  title: string
  household: string
  dueAt: number
  dueDay: string
  billed: number
  paid: number
  /** Billed minus paid: negative if the bill is overpaid. */
  owed: number
  isMarked: boolean
  allowsMarking: boolean
  markableUntil: number
  items: { name: string; amount: number }[]
  receipts: Receipt[]
  notices: string[]
  /** `fee` is 0 unless the resident pays it on top. */
  ways: { id: number; name: string; fee: number }[]
  account: string
  /** The account and the barcodes change every period. */
  isDynamicAccount: boolean
  barcodes: (string | undefined)[]
}

export const wayKinds = ['card', 'store', 'atm', 'wallet', 'bankApp'] as const
export type WayKind = (typeof wayKinds)[number]

/** What a host's payment way ids mean, and its limits. */
export interface WayRules {
  wayIds: Record<WayKind, number>
  /** The app never offers this way. A bill that has no other shows no pay button. */
  unusedWayId: number
  allows: (kind: WayKind, billed: number) => boolean
}

/** Decides alone whether a bill can still be paid, on every page. */
export const isPayable = (bill: Bill) => bill.owed > 0

export const canMark = (bill: Bill, now: number) => isPayable(bill) && bill.allowsMarking && bill.markableUntil > now

export const hasPayButton = (bill: Bill, { unusedWayId }: WayRules) =>
  isPayable(bill) && bill.ways.some(({ id }) => id !== unusedWayId)

export const findWay = (bill: Bill, id: number) => bill.ways.find((way) => way.id === id)

/** What a bill costs by this way. */
export const amountBy = (bill: Bill, wayId: number) => sum([bill.owed, findWay(bill, wayId)?.fee])

export const offeredWays = (bill: Bill, { wayIds, allows }: WayRules) =>
  wayKinds.filter((kind) => isPayable(bill) && findWay(bill, wayIds[kind]) && allows(kind, bill.billed))

const subjectOf = (origin: Bill['origin'], id: Id) => `bill ${origin} ${id}`

/** For `payOnce`. */
export const paymentOf = ({ origin, id: billId, title, owed, paid }: Bill) => ({
  subject: subjectOf(origin, billId),
  title,
  page: linkTo(origin === 1 ? 'billDetail' : 'billKGIDetail', { billId }),
  isShared: true,
  amount: owed,
  booked: paid,
})

export const sumOf = (entries: { amount: number }[]) => sum(entries.map(({ amount }) => amount))

export const householdOf = ({ BillCommitteeName, TabletNote }: Pick<BillListRow, 'BillCommitteeName' | 'TabletNote'>) =>
  [BillCommitteeName, TabletNote].filter(Boolean).join('_')

export const statusOf = ({ origin, id, owed, isMarked, dueAt }: Bill, now: number) =>
  billStatus({ isPaid: owed <= 0, isBeingBooked: isBeingBooked(subjectOf(origin, id), owed), isMarked, dueAt }, now)

export function rowStatus({ Origin, BillId, BillDiffAmount, MarkPaid, BillDueDate }: BillListRow, now?: number) {
  const subject = subjectOf(Origin === 'KGI' ? 2 : 1, BillId)
  const debt = { isPaid: BillDiffAmount >= 0, isBeingBooked: isBeingBooked(subject, -BillDiffAmount) }
  return billStatus({ ...debt, isMarked: MarkPaid, dueAt: dueTimeOf(BillDueDate) }, now)
}
