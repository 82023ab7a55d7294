import { Refusal } from '../endpoint.ts'
import { onDay } from './time.ts'

/** In the order in which hosts list them. */
export const pointKinds = {
  common: { id: 0, name: '一般點數' },
  cash: { id: 1, name: '現金點數' },
}
export type PointKind = keyof typeof pointKinds

/** One line of the ledger of household points, with which residents pay for facilities and meals. */
export interface HouseholdPointEntry {
  household: number
  kind: PointKind
  /** Negative for a debit. */
  amount: number
  title: string
  time: number
  facility?: string
  note?: string
  receipt?: string
  /** How it was paid at the counter: by access card or by the phone's barcode. */
  paidBy?: 'carrier' | 'barcode'
}

interface Ledger {
  householdPoints: HouseholdPointEntry[]
}

export const householdBalance = ({ householdPoints }: Ledger, household: number, kind: PointKind) =>
  householdPoints
    .filter((entry) => entry.household === household && entry.kind === kind)
    .reduce((sum, { amount }) => sum + amount, 0)

/** Credits or debits points. Refuses a debit above the balance; for another error code, check the balance first. */
export function bookHouseholdPoints(world: Ledger, entry: Omit<HouseholdPointEntry, 'time'>) {
  if (householdBalance(world, entry.household, entry.kind) + entry.amount < 0) throw new Refusal(400000, '點數不足')
  world.householdPoints.push({ ...entry, time: Date.now() })
}

const monthly = '每月點數發放'

/** Household 1203 has plenty of both kinds, 801 has nearly none. */
export const createHouseholdPoints = (): HouseholdPointEntry[] => [
  { household: 1203, kind: 'common', amount: 300, title: monthly, time: onDay(-48, '09:00') },
  { household: 1203, kind: 'cash', amount: 2000, title: '管理室儲值', time: onDay(-40, '14:20'), note: '現金儲值' },
  {
    household: 1203,
    kind: 'common',
    amount: -60,
    title: '公設預約',
    time: onDay(-25, '20:40'),
    facility: 'KTV 包廂',
    note: '【Menu】烏龍茶一壺;爆米花;',
  },
  { household: 1203, kind: 'common', amount: 300, title: monthly, time: onDay(-18, '09:00') },
  {
    household: 1203,
    kind: 'cash',
    amount: -260,
    title: '會館消費',
    time: onDay(-6, '15:10'),
    receipt: '【】 拿鐵 x1 $80\n【】 美式咖啡 x1 $60\n【】 檸檬塔 x1 $80\n【】 手工餅乾 x1 $40\n合計 $260',
    paidBy: 'barcode',
  },
  {
    household: 1203,
    kind: 'common',
    amount: -20,
    title: '公設預約',
    time: onDay(-2, '19:05'),
    facility: '健身房',
    paidBy: 'carrier',
  },
  { household: 801, kind: 'common', amount: 300, title: monthly, time: onDay(-18, '09:00') },
  { household: 801, kind: 'common', amount: -290, title: '公設預約', time: onDay(-9, '11:30'), facility: '宴會廳' },
  { household: 1204, kind: 'common', amount: 300, title: monthly, time: onDay(-18, '09:00') },
  { household: 307, kind: 'common', amount: 500, title: '入住禮', time: onDay(-60, '10:00') },
]
