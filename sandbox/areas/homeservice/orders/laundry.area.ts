/*
 * Serves the laundry orders: when a pickup can be booked, how far each piece has come, and the
 * member's request for a pickup. That request marks the order as notified and moves it on, and the
 * mark then decides whether the progress overview counts pieces as waiting. Progress is either
 * written out in a sample or derived from the order's lines, with one entry for each piece.
 */
import type { LaundryProgress } from '../../../../src/backend/endpoints/logistics.ts'
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { feeOptions } from '../../../world/fees.ts'
import { findOwnOrder, isDone, moveOrder } from '../../../world/orders.ts'
import { inDays } from '../../../world/time.ts'
import { dateText } from '../../../world/world.ts'
import { paymentStatus } from './orderRecord.ts'
import { addSampleOrder, samplePages, type OrderSample } from './sampleOrder.ts'

type WashedItem = LaundryProgress['ProgressBars'][number]

/**
 * The order is the workflow itself: `washed` activates the first `reached` names, and a name's
 * index plus 20 becomes its status id in the overview.
 */
const stepNames = ['待取件', '已取件', '清洗中', '整燙中', '已送回']

/** `reached` steps are done, the last of them `at` that time. It may come with a warning or have failed. */
const washed = (
  PriceName: string,
  reached: number,
  {
    look = 1,
    change = null,
    at = inDays(-0.5),
  }: { look?: 1 | 2 | 3; change?: WashedItem['HadBeenChangeWashTypeInfo']; at?: number } = {},
): WashedItem => ({
  PriceName,
  HadBeenChangeWashTypeInfo: change,
  Statuses: stepNames.map((StautsName, place) => ({
    StautsName,
    DateTime:
      place < reached
        ? dateText(at - (reached - place - 1) * 43_200_000)
            .slice(0, 16)
            .replace('T', ' ')
        : '',
    Active: place < reached,
    NodeType: place === reached - 1 ? look : 1,
  })),
})

/**
 * Has the same shape that `noticeSupplier` writes, so the sample looks like an order whose pickup
 * was requested.
 */
const asked = (daysAgo: number) => ({
  Laundry: { HadNoticedSupplier: true, ReceiveStartDateTime: dateText(inDays(-daysAgo)) },
})

const clothes = { 襯衫: 2, 西裝外套: 1 }

/**
 * Ids have to be unique, as `laundryProgress` finds a sample's written progress by id. The three
 * entries of 45_103 match its two shirts and one jacket.
 */
const samples: (OrderSample & { title: string; progress?: WashedItem[] })[] = [
  { id: 45_101, title: '送洗：待付款', service: 301, items: clothes, daysAgo: 0.1 },
  { id: 45_102, title: '送洗：待通知廠商', service: 301, items: clothes, isPaid: true },
  {
    id: 45_103,
    title: '送洗：清洗中',
    service: 301,
    items: clothes,
    isPaid: true,
    daysAgo: 4,
    stages: [1, 7, 10],
    customerOrder: asked(2),
    progress: [
      washed('襯衫', 4),
      washed('襯衫', 3, { look: 2 }),
      washed('西裝外套', 3, {
        look: 3,
        change: { FirstPriceName: '西裝外套（水洗）', LastPriceName: '西裝外套（乾洗）' },
      }),
    ],
  },
  { id: 45_104, title: '棉被送洗：廠商未連線', service: 302, items: { 棉被送洗: 1 }, isPaid: true },
]

/**
 * The first step, waiting for pickup, is active from the start, so a piece counts as collected
 * only from its second active step.
 */
const isCollected = ({ Statuses }: WashedItem) => Statuses.filter(({ Active }) => Active).length > 1

function laundryProgress({ world, device, number }: Request): LaundryProgress {
  const order = findOwnOrder(world, device, number('OrderId'))
  // Without written progress, each line yields one entry per piece and fee lines are left out. A
  // done order has all five steps reached, any other order just the first. An empty history passes
  // undefined for `at`, which falls back to the default of half a day ago.
  const items =
    samples.find(({ id }) => id === order.id)?.progress ??
    order.lines
      .filter(({ priceId }) => feeOptions.every(({ PriceId }) => PriceId !== priceId))
      .flatMap(({ name, count }) =>
        Array.from({ length: count }, () =>
          washed(name, isDone(order) ? stepNames.length : 1, { at: order.history.at(-1)?.at }),
        ),
      )
  // Uncollected pieces appear in the overview only once the supplier has been notified.
  const isAsked = order.customerOrder?.Laundry?.HadNoticedSupplier
  const waiting = isAsked ? items.filter((item) => !isCollected(item)).length : 0
  const names = items
    .filter(isCollected)
    .map(({ Statuses }) => Statuses.findLast(({ Active }) => Active)?.StautsName ?? '')
  // The set keeps the order of first appearance. For 45_103, one piece has reached the fourth step
  // and two the third, which gives id 23 with count 1, then id 22 with count 2.
  return {
    ProgressOverviews: [
      ...(waiting ? [{ LaundryStatusId: 10, LaundryStatusName: '已通知廠商', Count: waiting }] : []),
      ...[...new Set(names)].map((name) => ({
        LaundryStatusId: 20 + stepNames.indexOf(name),
        LaundryStatusName: name,
        Count: names.filter((other) => other === name).length,
      })),
    ],
    ProgressBars: items,
  }
}

/** The laundry's van is full on the last day that can be chosen. */
const isFull = (date: string) => new Date(date).getTime() > inDays(28)

function noticeSupplier({ world, device, number, text }: Request) {
  const order = findOwnOrder(world, device, number('OrderId'))
  const start = text('ReceiveStartDateTime').replaceAll('/', '-')
  // A pickup needs full payment and can be requested once; a second request gets the same refusal.
  if (!paymentStatus(order).HasFullPayment || order.customerOrder?.Laundry?.HadNoticedSupplier)
    throw new Refusal(409000, '這筆訂單不能通知取件')
  // Has to precede `isFull`: an invalid date compares as NaN, which is never greater, so it would
  // pass as a free day.
  if (Number.isNaN(new Date(start).getTime())) throw new Refusal(500000, '取件時間格式錯誤')
  if (isFull(start)) throw new Refusal(400000, '這個時段已經額滿')
  // The spread keeps the order's other customer data and replaces only the `Laundry` part.
  order.customerOrder = {
    ...order.customerOrder,
    Laundry: { HadNoticedSupplier: true, ReceiveStartDateTime: start },
  }
  moveOrder(order, 10)
}

const scheme = 'DeviceToken'

export default {
  title: '到府服務：送洗訂單',
  seed: (world) => samples.forEach((sample) => addSampleOrder(world, sample)),
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/Laundry/GetReceiveTimeOption',
        answer: () => ({ TimeOptions: [{ StartTime: '09:00', EndTime: '12:00' }] }),
      },
      {
        method: 'GET',
        path: '/Laundry/GetOrderLaundryDetailStatusProgressBar',
        scheme,
        query: { OrderId: 'id' },
        answer: laundryProgress,
      },
      {
        method: 'POST',
        path: '/Laundry/NoticeSupplier',
        scheme,
        body: { OrderId: 'id', ReceiveStartDateTime: 'text', ReceiveEndDateTime: 'text' },
        answer: noticeSupplier,
      },
    ],
  },
  samples: samplePages(samples),
} satisfies Area
