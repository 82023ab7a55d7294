import type { OrderRequest } from '../../src/backend/records/orderRequest.ts'
import type { CustomerOrder, OrderDetail } from '../../src/backend/records/orders.ts'
import { defineData } from '../area.ts'
import { Refusal } from '../endpoint.ts'
import { cancelCoins } from './enterpriseCoins.ts'
import { orderNote, returnDiscounts } from './memberLedger.ts'
import type { SampleService } from './services.ts'
import type { World } from './world.ts'

export interface OrderLine {
  priceId: number
  category: string
  /** With the options of its SKU: "純棉毛巾組（浴巾、米白）". */
  name: string
  price: number
  count: number
}

/** A promotion that an order has reached, and what it takes off. */
export type PromotionTier = NonNullable<OrderDetail['PromotionData']>['detail_list'][number]

/** What an order costs: `cost` is `subtotal` less the promotions, the code, the coupon, the points and the coins. */
export interface Pricing {
  lines: OrderLine[]
  subtotal: number
  promotionDiscount: number
  promotionTiers?: PromotionTier[]
  code: { code: string; amount: number } | null
  coupon: { id: number; name: string; amount: number } | null
  bonusUsed: number
  coinsUsed: number
  cost: number
}

/** What a vendor offers for an order whose price depends on the job. */
export interface OrderQuotation {
  id: number
  state: 'open' | 'accepted' | 'rejected' | 'cancelled'
  /** A line counts for the promotion with this id. */
  lines: (OrderLine & { promotion?: number })[]
  /** Why the member has rejected it. */
  reason?: string
}

export interface OrderRating {
  at: number
  score: number
  /** Empty for a rating with stars only. */
  note: string
  tags: string[]
  photos: { IsAfter: boolean; FilePath: string }[]
  reply?: string
}

export interface Order extends Pricing {
  id: number
  sn: string
  memberId: string
  serviceId: number
  serviceTypeId: number
  supplierId: number
  processMode: SampleService['processMode']
  createdAt: number
  /** As the app sent it. A T-Cat order's recipient and lines are moved to their usual fields. */
  request: OrderRequest
  /** The payment type that the buyer chose; null if none was offered. */
  paymentTypeId: number | null
  photos: string[]
  /** `process_id` of the order pages; 1 is newly created. Change it with `moveOrder`. */
  stage: number
  /** The oldest first. */
  history: { stage: number; at: number; note: string }[]
  paymentRequest: { hashCode: string; amount: number } | null
  /** Null again after a refund. */
  paidAt: number | null
  /** What a change has added to a paid order, until that is paid too. */
  extraDue?: number
  refundedAmount?: number
  /** Its completion has been seen. */
  isRead?: boolean
  /** It has a quotation that the member hasn't answered. */
  awaitsAnswer?: boolean
  quotation?: OrderQuotation
  rating?: OrderRating
  /** Comes with the sample data. */
  isSample?: boolean
  /** Fields of the order pages that the rest doesn't determine, such as a shipment or the days of the visits. */
  customerOrder?: Partial<CustomerOrder>
  detail?: Partial<Omit<OrderDetail, 'CustomerOrders'>>
}

/** Home-service orders, the oldest first. */
export const ordersIn = defineData((): Order[] => [])

export function findOrder(world: World, id: number | string) {
  const order = ordersIn(world).find((order) => order.id === Number(id))
  if (!order) throw new Refusal(404000, '找不到這筆訂單')
  return order
}

/** For calls that carry only a device token: another member's order doesn't exist. */
export function findOwnOrder(world: World, { member }: { member?: string }, id: number | string) {
  const order = findOrder(world, id)
  if (order.memberId !== member) throw new Refusal(404000, '找不到這筆訂單')
  return order
}

export function findOrderByHash(world: World, hashCode: string) {
  const order = ordersIn(world).find(({ paymentRequest }) => paymentRequest?.hashCode === hashCode)
  if (!order) throw new Refusal(404000, '找不到這筆付款單')
  return order
}

export const cancelledStage = 3
export const isCancelled = ({ stage }: Pick<Order, 'stage'>) => [cancelledStage, 4, 5].includes(stage)
export const isDone = ({ stage }: Pick<Order, 'stage'>) => [2, 9].includes(stage)

export function moveOrder(order: Order, stage: number, note = '') {
  order.stage = stage
  order.history.push({ stage, at: Date.now(), note })
}

/** Whether the order pages have something new for a member: a quotation, or a completed order. */
export const hasOrderNews = (world: World, memberId?: string) =>
  ordersIn(world).some(
    (order) => order.memberId === memberId && (order.awaitsAnswer || (isDone(order) && !order.isRead)),
  )

export const amountToPay = ({ extraDue, paidAt, cost }: Order) => extraDue ?? (paidAt ? 0 : cost)

export function requireUnpaid(order: Order) {
  if (order.paidAt && !order.extraDue) throw new Refusal(409000, '這筆訂單已經付款')
  if (isCancelled(order)) throw new Refusal(409000, '這筆訂單已經取消')
}

export function refund(order: Order) {
  if (!order.paidAt) return
  order.refundedAmount = order.cost
  order.paidAt = null
}

/** Gives back the money, the points, the coins and the coupon. */
export function cancelOrder(world: World, order: Order, note: string) {
  if (isCancelled(order)) return
  refund(order)
  returnDiscounts(world, order.sn)
  cancelCoins(world, orderNote(order.sn))
  moveOrder(order, cancelledStage, note)
}

/** Refuses a second payment, and an amount that isn't the order's. */
export function markPaid(order: Order, amount = amountToPay(order)) {
  requireUnpaid(order)
  const due = amountToPay(order)
  if (amount !== due) throw new Refusal(400000, `付款金額 ${amount} 與應付金額 ${due} 不符`)
  order.paidAt = Date.now()
  order.extraDue = undefined
  order.refundedAmount = undefined
}

const suppliers: Partial<Record<number, { id: number; name: string }>> = {
  1: { id: 12, name: '好室清潔' },
  227: { id: 49, name: '家電職人聯盟' },
  5: { id: 31, name: '晴天洗衣' },
  4: { id: 18, name: '安心水電工程行' },
  110: { id: 57, name: '社區寄件中心' },
  199: { id: 63, name: '日日選物' },
}

/** Supplier 49 hands its orders to vendors by matching. */
export const supplierOf = ({ category }: SampleService) => suppliers[category] ?? { id: 70, name: '鄰里生活服務' }
