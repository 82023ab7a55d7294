import { Refusal } from '../endpoint.ts'
import { inDays } from './time.ts'

// A member's points and coupons. Every balance and count that a host answers is derived from these two lists.

export interface PointEntry {
  member: string
  /** Negative when points were spent. */
  amount: number
  title: string
  time: number
  /** When what is left of a credit runs out. */
  expires?: number
  /** Which order or event it belongs to. */
  note?: string
  /** Spent points that came back. They are listed with the spent ones. */
  isReturn?: boolean
  /** Set for an entry that doesn't count. A cancelled one is listed as such, a withdrawn one isn't listed. */
  state?: 'cancelled' | 'withdrawn'
}

export interface CouponKind {
  id: number
  name: string
  description: string
  /** In NT$, as is the smallest order that may use it. */
  discount: number
  minimum: number
  validMinutes: number
  /** The main category of the services that accept it; without one, all do. */
  category?: number
  /** The only service of that category that accepts it. */
  service?: number
  /** It is for the market instead of home services. */
  isForMarket?: boolean
}

/** One coupon in the hands of one member. */
export interface Coupon {
  id: number
  member: string
  kind: CouponKind
  received: number
  expires: number
  used?: { time: number; order: string }
  /** Set if it was withdrawn before it expired. */
  voided?: number
  isGift?: boolean
}

interface Ledger {
  memberPoints: PointEntry[]
  coupons: Coupon[]
}

/** What is left of each credit, the first to expire first. Spending takes from those that were valid at its time. */
export function pointBatches({ memberPoints }: Ledger, member: string) {
  const batches: { points: number; expires: number }[] = []
  const entries = memberPoints
    .filter((entry) => entry.member === member && !entry.state)
    .sort((a, b) => a.time - b.time)
  for (const { amount, time, expires = inDays(365) } of entries) {
    if (amount > 0) batches.push({ points: amount, expires })
    batches.sort((a, b) => a.expires - b.expires)
    let owed = Math.max(0, -amount)
    for (const batch of batches.filter((batch) => batch.expires > time)) {
      const taken = Math.min(owed, batch.points)
      batch.points -= taken
      owed -= taken
    }
  }
  return batches.filter(({ points, expires }) => points > 0 && expires > Date.now())
}

/** What the member sees of the credits or of the spent points, the newest first. */
export const pointRecords = ({ memberPoints }: Ledger, member: string, kind: 'gained' | 'spent') =>
  memberPoints
    .filter((entry) => entry.member === member && (entry.amount < 0 || entry.isReturn === true) === (kind === 'spent'))
    .sort((a, b) => b.time - a.time)

export const pointsOf = (world: Ledger, member: string) =>
  pointBatches(world, member).reduce((sum, { points }) => sum + points, 0)

/** Credits points, which are valid for a year. */
export function addPoints(world: Ledger, member: string, amount: number, title: string) {
  world.memberPoints.push({ member, amount, title, time: Date.now(), expires: inDays(365) })
}

/** The note of what was spent on an order. */
export const orderNote = (sn: string) => `訂單 ${sn}`

/** Refuses more than the member has; for another error code, check `pointsOf` first. */
export function spendPoints(world: Ledger, member: string, amount: number, title: string, note?: string) {
  if (!(amount > 0 && amount <= pointsOf(world, member))) throw new Refusal(400000, '點數不足')
  world.memberPoints.push({ member, amount: -amount, title, note, time: Date.now() })
}

export const usableCoupons = ({ coupons }: Ledger, member: string) =>
  coupons.filter(
    (coupon) =>
      coupon.member === member &&
      !coupon.used &&
      !coupon.voided &&
      !coupon.kind.isForMarket &&
      coupon.expires > Date.now(),
  )

export function addCoupon(
  { coupons }: Pick<Ledger, 'coupons'>,
  member: string,
  kind: CouponKind,
  received = Date.now(),
) {
  const coupon: Coupon = {
    id: 7001 + coupons.length,
    member,
    kind,
    received,
    expires: received + kind.validMinutes * 60_000,
  }
  coupons.push(coupon)
  return coupon
}

/** Refuses a coupon that is used, expired or somebody else's. Deleting `used` gives it back. */
export function spendCoupon(world: Ledger, member: string, id: number, order: string) {
  const coupon = usableCoupons(world, member).find((coupon) => coupon.id === id)
  if (!coupon) throw new Refusal(400000, '這張優惠券無法使用')
  coupon.used = { time: Date.now(), order }
  return coupon
}

/** Gives back the points and the coupon that a cancelled order had taken. */
export function returnDiscounts({ memberPoints, coupons }: Ledger, order: string) {
  for (const entry of memberPoints) if (entry.amount < 0 && entry.note === orderNote(order)) entry.state = 'cancelled'
  for (const coupon of coupons) if (coupon.used?.order === order) delete coupon.used
}

const discountOn = (id: number, service: string, discount: number, minimum: number, category?: number): CouponKind => ({
  id,
  name: `${service} ${discount} 元折價券`,
  description: minimum ? `單筆滿 ${minimum.toLocaleString('en')} 元可使用` : '不限消費金額',
  discount,
  minimum,
  validMinutes: 90 * 24 * 60,
  category,
})

export const couponKinds = {
  cleaning: discountOn(501, '居家清潔', 200, 1500, 1),
  laundry: discountOn(502, '到府洗衣', 100, 500, 5),
  airConditioner: { ...discountOn(503, '冷氣清洗', 300, 2000, 227), service: 201 },
  anySmall: discountOn(505, '生活服務', 50, 0),
  anyLarge: discountOn(506, '生活服務', 500, 0),
  /** For islands that the carriers of the sample communities don't serve. */
  islands: discountOn(507, '離島宅配', 80, 0, 990),
  market: { ...discountOn(508, '市集', 60, 0), isForMarket: true },
  /** The losing ticket of a draw. */
  blank: { id: 504, name: '銘謝惠顧', description: '', discount: 0, minimum: 0, validMinutes: 10 },
}

// prettier-ignore
export const createMemberPoints = (): PointEntry[] => [
  { member: 'yijun', amount: 100, title: '社區路跑完賽禮', note: '晴川苑秋季路跑', time: inDays(-500), expires: inDays(-135) },
  { member: 'yijun', amount: -60, title: '鞋包清潔折抵', note: '訂單 OS61208', time: inDays(-430) },
  { member: 'yijun', amount: 20, title: '鞋包清潔退回', note: '訂單 OS61208', time: inDays(-428), expires: inDays(-135), isReturn: true },
  { member: 'yijun', amount: 500, title: '新會員禮', note: '歡迎加入 Dovrin', time: inDays(-320), expires: inDays(45) },
  { member: 'yijun', amount: 600, title: '冷氣清洗回饋', note: '訂單完成回饋', time: inDays(-150), expires: inDays(215) },
  { member: 'yijun', amount: 600, title: '冷氣清洗回饋', note: '重複發送', time: inDays(-150), state: 'withdrawn' },
  { member: 'yijun', amount: -150, title: '洗衣機清洗折抵', note: '訂單已取消', time: inDays(-85), state: 'cancelled' },
  { member: 'yijun', amount: -200, title: '居家清潔折抵', note: '年前大掃除', time: inDays(-70) },
  { member: 'yijun', amount: 380, title: '居家清潔回饋', note: '訂單完成回饋', time: inDays(-12), expires: inDays(353) },
  { member: 'meiling', amount: 1200, title: '介紹親友加入', time: inDays(-30), expires: inDays(335) },
  { member: 'zhihao', amount: 50, title: '刮刮卡獎勵', note: '週末刮刮卡', time: inDays(-20), expires: inDays(345) },
  { member: 'zhihao', amount: -50, title: '到府洗衣折抵', time: inDays(-10) },
]

/** For yijun one that expires soon, two that last, one that has expired, one withdrawn and one for the market. */
export function createCoupons() {
  const coupons: Coupon[] = []
  addCoupon({ coupons }, 'yijun', couponKinds.cleaning, inDays(-80))
  addCoupon({ coupons }, 'yijun', couponKinds.laundry, inDays(-30))
  addCoupon({ coupons }, 'yijun', couponKinds.airConditioner, inDays(-5))
  addCoupon({ coupons }, 'yijun', couponKinds.laundry, inDays(-110))
  addCoupon({ coupons }, 'yijun', couponKinds.cleaning, inDays(-40)).voided = inDays(-15)
  addCoupon({ coupons }, 'yijun', couponKinds.market, inDays(-20))
  addCoupon({ coupons }, 'jiahao', couponKinds.islands, inDays(-6))
  for (const coupon of coupons) coupon.isGift = coupon.kind === couponKinds.airConditioner
  return coupons
}
