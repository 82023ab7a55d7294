/*
 * Seeds further sample orders: one that can be edited, a long list of older ones, some with
 * quotations and some that are done and can be rated. The samples are plain data whose times count
 * back from now. `addMoreSamples` creates each order through `addSampleOrder` first and then
 * attaches the quotation or rating to the order it returns, because those two parts are kept out
 * of what it passes in.
 */
import type { OrderQuotation, OrderRating } from '../../../world/orders.ts'
import { inDays } from '../../../world/time.ts'
import { dateText, type World } from '../../../world/world.ts'
import { addSampleOrder, type OrderSample } from './sampleOrder.ts'

interface Sample extends OrderSample {
  title: string
  /**
   * Only the state is given here; the id and the lines are built from the finished order when
   * seeding.
   */
  quotation?: Pick<OrderQuotation, 'state'>
  /**
   * `at` can't be set in a sample, since seeding supplies it; photos may be left out and then
   * become an empty list.
   */
  rating?: Omit<OrderRating, 'at' | 'photos'> & Partial<Pick<OrderRating, 'photos'>>
}

/**
 * Spread first in each quotation sample, so that a sample's own `stages`, `service` or `items`
 * replace these.
 */
const repair = { service: 401, items: { 到府檢測: 1 }, choices: ['水龍頭漏水'], stages: [1, 6, 8], daysAgo: 2 }

/** Its service refuses to load promotions. */
export const orderWithoutPromotions = 46_006

export const quotationSamples: Sample[] = [
  {
    ...repair,
    id: 46_001,
    title: '等待回覆',
    quotation: { state: 'open' },
    awaitsAnswer: true,
    answers: { 狀況說明: '廚房水槽下方滴水，約一週了' },
    request: { note: '請先打電話再過來，家裡有小朋友午睡。' },
  },
  {
    ...repair,
    id: 46_002,
    title: '等待回覆（家豪）',
    member: 'jiahao',
    quotation: { state: 'open' },
    awaitsAnswer: true,
  },
  { ...repair, id: 46_003, title: '已經接受', stages: [1, 6, 8, 7], quotation: { state: 'accepted' } },
  { ...repair, id: 46_004, title: '已經拒絕', quotation: { state: 'rejected' } },
  { ...repair, id: 46_005, title: '已經取消', quotation: { state: 'cancelled' } },
  {
    ...repair,
    id: orderWithoutPromotions,
    title: '服務已經結束，沒有優惠活動',
    service: 404,
    items: { 淨水器濾心更換: 2 },
    choices: [],
    customerOrder: { NegotiateMode: { Id: 2 } },
    quotation: { state: 'open' },
    awaitsAnswer: true,
  },
]

/**
 * Has no `daysAgo`, so these orders take the default of 6 from `addMoreSamples`.
 */
const cleaning = { service: 101, items: { '4 小時全室清潔': 1 }, stages: [1, 7, 10, 9], isPaid: true }
const tags = ['準時到府', '細心負責', '環境整潔']

/** Done orders, each with two visits that left photos. */
export const ratingSamples: Sample[] = [
  { ...cleaning, id: 46_101, title: '完成未讀，完整評價送 50 點', customerOrder: { ServiceFullScoreBonus: 50 } },
  {
    ...cleaning,
    id: 46_102,
    title: '只給了星星',
    isRead: true,
    customerOrder: { ServiceFullScoreBonus: 50 },
    rating: { score: 4, note: '', tags: [] },
  },
  {
    ...cleaning,
    id: 46_103,
    title: '完整評價與回應',
    isRead: true,
    rating: {
      score: 5,
      note: '連窗溝都清得很乾淨，貓咪也不怕她。\n下個月會再預約！',
      tags,
      photos: [
        { IsAfter: true, FilePath: '/work/faucet-after-0.jpg' },
        { IsAfter: false, FilePath: '/work/faucet-before-0.jpg' },
        { IsAfter: true, FilePath: '/work/kitchen-after-0.jpg' },
      ],
      reply: '謝謝您的肯定！<br>下個月會為您安排同一位管家。',
    },
  },
  {
    id: 46_104,
    title: '沒有服務照片',
    service: 402,
    items: { 燈具安裝: 1 },
    stages: [1, 7, 10, 2],
    isPaid: true,
    isRead: true,
    daysAgo: 12,
  },
]

/** Everything about it can be changed. Its address isn't in the member's address book. */
export const editableOrder: Sample = {
  id: 46_151,
  title: '地址、發票與照片可以更改，紙本發票',
  service: 402,
  items: { 燈具安裝: 1 },
  photos: ['/services/bulb-1.jpg', '/services/bulb-2.jpg'],
  daysAgo: 1,
  request: { InvoiceMark: 3, InvoiceCarrierType: 1, address: '中山路一段 5 號', note: '請先按門鈴。' },
}

/**
 * Keeps the date and fixes the time at ten o'clock, so visits don't depend on the hour of seeding.
 */
const dayOf = (daysAgo: number) => `${dateText(inDays(-daysAgo)).slice(0, 10)} 10:00:00`

const habits: Pick<OrderSample, 'service' | 'items'>[] = [
  { service: 103, items: { '家事服務 1 小時': 3 } },
  { service: 104, items: { 雙人床墊: 1 } },
  { service: 202, items: { 直立式洗衣機: 1 } },
]

/** Older orders, so that the list has more than one page. Every seventh was cancelled. */
const earlierOrders: OrderSample[] = Array.from({ length: 10 }, (_, month) =>
  habits.map((habit, index): OrderSample => {
    // Runs from 0 to 29 across months and habits, giving the ids 46_200 to 46_229 without gaps.
    const number = month * habits.length + index
    // True for 6, 13, 20 and 27. Order 6 was placed 118 days ago for a visit 113 days ago, as each
    // reservation lies five days after its order.
    const isCancelled = number % 7 === 6
    return {
      ...habit,
      id: 46_200 + number,
      daysAgo: 40 + number * 13,
      stages: isCancelled ? [1, 3] : [1, 7, 10, 9],
      note: isCancelled ? '時間無法配合' : '',
      isPaid: !isCancelled,
      isRead: true,
      request: { reservation_datetime: dayOf(35 + number * 13) },
    }
  }),
).flat()

export function addMoreSamples(world: World) {
  addSampleOrder(world, editableOrder)
  for (const sample of earlierOrders) addSampleOrder(world, sample)
  for (const { quotation, ...sample } of quotationSamples) {
    const order = addSampleOrder(world, sample)
    // The order's lines are copied, so adding the promotion leaves the originals alone. The three
    // extra lines add 1,280 + 2 × 180 + 900 = 2,540 to the quotation.
    const lines = [
      ...order.lines.map((line) => ({ ...line, promotion: 41 })),
      { priceId: 9001, category: '材料', name: '陶瓷閥芯水龍頭', price: 1280, count: 1 },
      { priceId: 9002, category: '材料', name: '不鏽鋼高壓軟管', price: 180, count: 2 },
      { priceId: 9003, category: '工資', name: '更換與測漏', price: 900, count: 1 },
    ]
    // An order 46_001 gets quotation 460_010, so quotation ids stay as distinct as order ids.
    if (quotation) order.quotation = { id: order.id * 10, lines, ...quotation }
  }
  for (const { rating, customerOrder, daysAgo = 6, ...sample } of ratingSamples) {
    // With the default of 6, the visits were 4 and 2 days ago; for 46_104, placed 12 days ago,
    // they were 10 and 8. A `daysAgo` below 4 would put the second visit in the future.
    const visits = [dayOf(daysAgo - 2), dayOf(daysAgo - 4)]
    const order = addSampleOrder(world, {
      request: { reservation_datetime: visits[0] },
      customerOrder: { ScheduleDateList: visits, ...customerOrder },
      daysAgo,
      ...sample,
    })
    // The defaults come before the spread, so a sample's own photos replace the empty list.
    if (rating) order.rating = { at: inDays(-1), photos: [], ...rating }
  }
}
