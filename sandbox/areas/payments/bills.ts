import { defineData } from '../../area.ts'
import { Refusal } from '../../endpoint.ts'
import type { State } from '../../state.ts'
import { inDays } from '../../world/time.ts'
import { dateText, type World } from '../../world/world.ts'
import { findHousehold } from '../community/office.ts'

export type Way = 'atm' | 'store' | 'card' | 'wallet' | 'bankApp' | 'counter' | 'cash'

export const wayNames: Record<Way, string> = {
  atm: 'ATM轉帳',
  store: '超商繳費',
  card: '信用卡',
  wallet: '全盈+PAY',
  bankApp: '玉山行動銀行',
  counter: '臨櫃繳款',
  cash: '現金',
}

/** A bill of either host. The lists of the main back end are made from the same records. */
export interface Bill {
  id: number
  host: 'standard' | 'bank'
  household: number
  title: string
  /** Days from today. */
  due: number
  /** Days from today until which it can be marked as paid; a month after `due` by default. */
  markable?: number
  items: Record<string, number>
  /** The open ways, each with the fee that the resident pays on top. */
  ways: Partial<Record<Way, number>>
  receipts: { way: Way; amount: number; fee: number; at: number }[]
  isMarked?: boolean
  forbidsMarking?: boolean
  /** An account that stays the same in every period. */
  fixedAccount?: string
  notice?: string
  ownNotice?: string
  lacksSecondBarcode?: boolean
  /** Error codes with which the host refuses to show the bill, or to take a card. */
  refusesLoad?: number
  refusesCard?: number
}

/** The household in the community whose fees a bank collects. It also has the unusual bills. */
export const riversideHousehold = 1901

/** The month so many days from today, in the Taiwanese calendar. */
export function monthName(days: number) {
  const date = new Date(inDays(days))
  return `${date.getFullYear() - 1911} 年 ${date.getMonth() + 1} 月`
}

export const dayText = (days: number) => dateText(inDays(days)).slice(0, 10).replaceAll('-', '/')

const withFees = { card: 0, store: 15, atm: 10, wallet: 10, bankApp: 10 }
const withoutFees = { card: 0, store: 0, atm: 0, wallet: 0, bankApp: 0 }
const monthly = { 管理費: 2480, 車位清潔費: 400, 公共電費分攤: 120 }
const smallFlat = { 管理費: 1860, 公共電費分攤: 90 }
const paid = (way: Way, amount: number, days: number, fee = 0) => ({ way, amount, fee, at: inDays(days) })

function bill(id: number, household: number, due: number, rest: Partial<Bill> = {}): Bill {
  const host = id < 2000 ? 'standard' : 'bank'
  const items = host === 'standard' ? monthly : smallFlat
  return { id, host, household, due, title: `${monthName(due)}管理費`, items, ways: withFees, receipts: [], ...rest }
}

const unusual = (id: number, title: string, rest: Partial<Bill>) => bill(id, riversideHousehold, 20, { title, ...rest })

export const billsIn = defineData(() => [
  bill(1001, 1203, 18, {
    notice: '清洗水塔的停水時間，請見公佈欄。',
    ownNotice: '本期含 B3 車位 112 號的清潔費。',
  }),
  bill(2001, 801, 18, { notice: 'A 棟自本期起改由銀行代收管理費。' }),
  bill(1002, 1203, 9, {
    title: '本季機車位租金',
    items: { 機車位租金: 900 },
    ways: { ...withoutFees, card: 18 },
    isMarked: true,
  }),
  bill(1003, 1203, -13, { receipts: [paid('cash', 1000, -20)] }),
  bill(2002, 801, 30, {
    title: '電梯更新基金（第 2 期）',
    items: { 電梯更新基金: 5000 },
    ways: withoutFees,
    fixedAccount: '81230000000801',
    isMarked: true,
  }),
  bill(2003, 801, -13, { receipts: [paid('store', 1950, -16, 15)] }),
  bill(1004, 1203, -44, { receipts: [paid('atm', 3000, -50, 10)] }),
  bill(2004, 801, -44, { markable: -14, receipts: [paid('cash', 1000, -46)] }),
  bill(1005, 1203, -75, { receipts: [paid('cash', 1200, -82), paid('card', 2000, -78)] }),
  bill(2005, 801, -75, { receipts: [paid('atm', 2450, -80)] }),
  bill(1006, 1203, -105, { title: '門禁磁扣工本費', items: { '磁扣 2 個': 300 } }),

  unusual(1101, '外牆修繕分攤', { items: { 外牆修繕: 42_000 } }),
  unusual(2101, '屋頂防水分攤', { items: { 屋頂防水: 68_000 } }),
  unusual(1102, '裝潢保證金', { items: { 保證金: 30_000 }, ways: { counter: 0 } }),
  unusual(2102, '裝潢清潔費', { items: { 清潔費: 3000 }, ways: { counter: 0 } }),
  unusual(1103, '影印費', { items: { 影印: 60 }, ways: { cash: 0 }, forbidsMarking: true }),
  unusual(1104, '健身房年費', { items: { 年費: 1200 }, fixedAccount: '98765000000021010' }),
  unusual(2104, '瓦斯安檢費', { items: { 安檢: 200 }, lacksSecondBarcode: true }),
  unusual(1105, '重複開立的管理費', { refusesLoad: 400002 }),
  unusual(2105, '已作廢的管理費', { refusesLoad: 400027 }),
  unusual(1106, '訪客車位費', { items: { 臨停: 240 }, refusesCard: 400003 }),
  unusual(2106, '宴會廳場地費', { items: { 場地: 1500 }, refusesCard: 400019 }),
  unusual(2107, '前屋主的瓦斯費', { items: { 瓦斯: 860 }, refusesCard: 403000 }),
  unusual(2108, '郵資', { items: { 郵資: 8 } }),
])

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0)
export const billedOf = (bill: Bill) => sum(Object.values(bill.items))
export const paidOf = (bill: Bill) => sum(bill.receipts.map(({ amount }) => amount))
export const owedOf = (bill: Bill) => billedOf(bill) - paidOf(bill)

export const placeOf = (world: World, bill: Bill) => findHousehold(world, bill.household)

/** A store's three barcodes: the deadline, the account, and the amount. */
export function barcodesOf(due: number, account: string, amount: number) {
  const [year = '', month = '', day = ''] = dayText(due).split('/')
  return [
    `${String(Number(year) - 1911).slice(-2)}${month}${day}6R7`,
    account.padStart(16, '0').slice(-16),
    `${month}${day}4X${String(amount).padStart(9, '0')}`,
  ]
}

/** Sends a push about the bill to the phones of its household, except to the one that caused it. */
export function notify({ world, pushes }: State, bill: Bill, message: string, exceptCode?: string) {
  const Details = { ComId: placeOf(world, bill).community.id }
  const additionalData = { FeatureName: 'Bill', Details, ...(bill.host === 'standard' && { Id: bill.id }) }
  for (const { households, code, pushId } of world.devices)
    if (households.includes(bill.household) && code !== exceptCode)
      pushes.send({ title: '管理費', message, additionalData }, pushId)
}

export function settle(state: State, bill: Bill, way: Way) {
  if (owedOf(bill) <= 0) throw new Refusal(400017, '這張帳單已經繳清')
  bill.receipts.push(paid(way, owedOf(bill), 0, bill.ways[way]))
  notify(state, bill, `${bill.title}已繳費完成。`)
}
