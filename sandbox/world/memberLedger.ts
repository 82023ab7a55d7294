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
}

/** One coupon in the hands of one member. */
export interface Coupon {
  id: number
  member: string
  kind: CouponKind
  received: number
  expires: number
  used?: { time: number; order: string }
}

interface Ledger {
  memberPoints: PointEntry[]
  coupons: Coupon[]
}

/** What is left of each credit, the first to expire first. Spending takes from those that were valid at its time. */
export function pointBatches({ memberPoints }: Ledger, member: string) {
  const batches: { points: number; expires: number }[] = []
  const entries = memberPoints.filter((entry) => entry.member === member).sort((a, b) => a.time - b.time)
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

export const pointsOf = (world: Ledger, member: string) =>
  pointBatches(world, member).reduce((sum, { points }) => sum + points, 0)

/** Credits points, which are valid for a year. */
export function addPoints(world: Ledger, member: string, amount: number, title: string) {
  world.memberPoints.push({ member, amount, title, time: Date.now(), expires: inDays(365) })
}

/** Refuses more than the member has; for another error code, check `pointsOf` first. */
export function spendPoints(world: Ledger, member: string, amount: number, title: string) {
  if (!(amount > 0 && amount <= pointsOf(world, member))) throw new Refusal(400000, '點數不足')
  world.memberPoints.push({ member, amount: -amount, title, time: Date.now() })
}

export const usableCoupons = ({ coupons }: Ledger, member: string) =>
  coupons.filter((coupon) => coupon.member === member && !coupon.used && coupon.expires > Date.now())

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
  airConditioner: discountOn(503, '冷氣清洗', 300, 2000, 227),
  anySmall: discountOn(505, '生活服務', 50, 0),
  anyLarge: discountOn(506, '生活服務', 500, 0),
  /** The losing ticket of a draw. */
  blank: { id: 504, name: '銘謝惠顧', description: '', discount: 0, minimum: 0, validMinutes: 10 },
}

export const createMemberPoints = (): PointEntry[] => [
  { member: 'yijun', amount: 500, title: '新會員禮', time: inDays(-320), expires: inDays(45) },
  { member: 'yijun', amount: 600, title: '冷氣清洗回饋', time: inDays(-150), expires: inDays(215) },
  { member: 'yijun', amount: -200, title: '居家清潔折抵', time: inDays(-70) },
  { member: 'yijun', amount: 380, title: '居家清潔回饋', time: inDays(-12), expires: inDays(353) },
]

/** One that expires soon, two that last, and one that has expired. */
export function createCoupons() {
  const coupons: Coupon[] = []
  addCoupon({ coupons }, 'yijun', couponKinds.cleaning, inDays(-80))
  addCoupon({ coupons }, 'yijun', couponKinds.laundry, inDays(-30))
  addCoupon({ coupons }, 'yijun', couponKinds.airConditioner, inDays(-5))
  addCoupon({ coupons }, 'yijun', couponKinds.laundry, inDays(-110))
  return coupons
}
