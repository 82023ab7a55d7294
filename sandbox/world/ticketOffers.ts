import { defineData } from '../area.ts'
import { couponKinds, type CouponKind } from './memberLedger.ts'
import { inDays } from './time.ts'

/** A set of coupons that members buy with points. */
interface TicketOffer {
  id: number
  name: string
  coupons: CouponKind[]
  /** For one set. */
  points: number
  /** Sets that one member may buy; 0 for any number. */
  limit: number
  /** Sets that are left; none for an offer without a limit. */
  stock?: number
  start: number
  due: number
  buyers: { member: string; sets: number }[]
}

type Row = [name: string, coupons: CouponKind[], points: number, days: [start: number, due: number]]

const { cleaning, laundry, airConditioner, anySmall, anyLarge, market } = couponKinds

const offer = (
  [name, coupons, points, [start, due]]: Row,
  index: number,
  { limit = 0, stock }: Partial<TicketOffer> = {},
): TicketOffer => ({
  id: 31 + index,
  name,
  coupons,
  points,
  limit,
  stock,
  start: inDays(start),
  due: inDays(due),
  buyers: [],
})

/** More than a page, with some for the market among them. */
// prettier-ignore
const rows: [Row, Partial<TicketOffer>?][] = [
  [['居家清潔 200 元折價券', [cleaning], 180, [-2, 60]]],
  [['換季洗衣組', [laundry, laundry, anySmall], 220, [-40, 45]], { limit: 2 }],
  [['市集 60 元折價券', [market], 50, [-30, 40]]],
  [['冷氣清洗 300 元折價券', [airConditioner], 260, [-30, 9]]],
  [['生活服務 50 元折價券', [anySmall], 45, [-60, 90]], { limit: 3 }],
  [['到府洗衣 100 元折價券', [laundry], 90, [-20, 50]], { stock: 2 }],
  [['市集 60 元折價券，三張組', [market, market, market], 140, [-30, 40]]],
  [['生活服務 500 元折價券', [anyLarge], 450, [-50, 30]], { stock: 0 }],
  [['年末大掃除組', [cleaning, cleaning, airConditioner], 1500, [-10, 35]]],
  [['到府洗衣 100 元折價券，住戶限定', [laundry], 60, [-15, 25]], { limit: 1, stock: 80 }],
  [['春季居家清潔 200 元折價券', [cleaning], 150, [-120, -1]]],
  [['冷氣清洗 300 元折價券，兩張組', [airConditioner, airConditioner], 480, [-3, 70]]],
  [['生活服務 50 元折價券，五張組', [anySmall, anySmall, anySmall, anySmall, anySmall], 200, [-25, 80]]],
  [['週末洗衣 100 元折價券', [laundry], 85, [-25, 80]]],
]

export const ticketOffersIn = defineData(() => rows.map(([row, limits], index) => offer(row, index, limits)))

export const boughtBy = ({ buyers }: TicketOffer, member: string) =>
  buyers.reduce((sum, buyer) => sum + (buyer.member === member ? buyer.sets : 0), 0)
