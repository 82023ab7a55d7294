/*
 * Plays the carriers for orders that send parcels: it takes pick-up requests, answers the polling
 * for their result and reports packages and progress. A pick-up request is kept per order in
 * pickUpsIn, and pickUpStatus counts the readings since then to decide when the carrier answers; a
 * successful answer moves the order to stage 10. The samples carry the planned outcome, the
 * package states and the progress step, found again by the order's id. An order that isn't a
 * sample gets the defaults: a pick-up that succeeds and one waiting package.
 */
import type { LogisticsRecord, Parcel, ParcelProgress } from '../../../../src/backend/endpoints/logistics.ts'
import { defineData, type Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { findOwnOrder, isCancelled, isDone, moveOrder, ordersIn, type Order } from '../../../world/orders.ts'
import { inDays } from '../../../world/time.ts'
import { dateText } from '../../../world/world.ts'
import { trackingNumber } from '../delivery.ts'
import { addSampleOrder, samplePages, type OrderSample } from './sampleOrder.ts'

/** How a carrier answers a pick-up request, after the first reading of the state. */
type PickUpPlan = 'complete' | 'finish' | 'error' | 'endless'

/** The pick-up requests by order, with the number of readings since. */
const pickUpsIn = defineData(() => new Map<number, { readings: number }>())

/**
 * Each has either a phone or a tel, so both kinds of contact occur. The first one also stands in
 * for an order without contacts in parcelProgress.
 */
const recipients = [
  { name: '林志明', phone: '0911222333', post_id: '403', address: '臺中市西區公益路 68 號 9 樓' },
  { name: '陳淑芬', tel: '07-3456789', post_id: '804', address: '高雄市鼓山區美術東二路 25 號' },
  { name: '王小明', phone: '0922333444', post_id: '300', address: '新竹市東區關新路 27 號 3 樓' },
]

/**
 * What a sample adds to an ordinary sample order. The optional fields steer the carrier's answers
 * and aren't read from the order itself, but through sampleOf.
 */
interface ParcelSample extends OrderSample {
  title: string
  /**
   * Without a plan the pick-up succeeds, as with 'complete'.
   */
  plan?: PickUpPlan
  /** The state of each package, once the carrier has them. */
  packages?: string[]
  /** How far the carrier's own steps have come. */
  step?: number
}

/**
 * The position in this list is the step number: step 3 of a sample means 配送中.
 */
const steps = ['待取件', '已集貨', '轉運中', '配送中', '已送達']
/**
 * A value for the order's detail, which orderDetail spreads over its own empty section.
 * parcelProgress reads the same entry for the name of the latest step.
 */
const sendSteps = (TrackingNumber: string, ServiceProgress: string) => ({
  LogisticOrderServiceInfo: { TrackingNumber, ProgressDetailList: [{ ServiceProgress, Quantity: 1 }] },
})

/**
 * The common base: one small parcel, already paid, for the first recipient. Being paid matters,
 * since requestPickUp refuses an order with a cost that is still unpaid.
 */
const one = { items: { '60 公分以下': 1 }, isPaid: true, request: { order_contacts: recipients.slice(0, 1) } }
const waiting = { ...one, daysAgo: 0.1, stages: [1] }
/**
 * Has reached stage 10 without a pick-up request in the map; pickUpStatus treats such an order as
 * picked up.
 */
const underway = { ...one, daysAgo: 2, stages: [1, 7, 10] }

/**
 * What stands after a spread replaces the base: 45_009 gets its own items and three contacts in
 * place of one. The ids must be unique, because sampleOf finds the plan by them.
 */
const samples: ParcelSample[] = [
  { id: 45_001, title: '嘉里快遞：待通知取件', service: 501, ...waiting },
  { id: 45_002, title: '嘉里快遞：物流商沒有回應', service: 501, ...waiting, plan: 'endless' },
  { id: 45_003, title: '嘉里快遞：取件異常', service: 501, ...waiting, plan: 'error' },
  {
    id: 45_004,
    title: '嘉里快遞：配送中',
    service: 501,
    ...underway,
    step: 3,
    detail: sendSteps('9042450040', '配送中'),
  },
  { id: 45_005, title: '黑貓：待通知取件', service: 502, ...waiting },
  { id: 45_006, title: '黑貓：寄件失敗', service: 502, ...waiting, plan: 'finish' },
  { id: 45_007, title: '黑貓：轉運中', service: 502, ...underway, packages: ['轉運中'] },
  {
    id: 45_008,
    title: '黑貓：配送異常',
    service: 502,
    ...underway,
    step: 2,
    detail: sendSteps('9042450080', '配送異常'),
  },
  {
    id: 45_009,
    title: '黑貓：多包裹',
    service: 502,
    ...underway,
    items: { '60 公分以下': 2, '90 公分以下': 1 },
    packages: ['尚未取得託運單號', '待取件', '寄件失敗'],
    request: { order_contacts: recipients },
  },
  {
    id: 45_010,
    title: '嘉里快遞：多包裹，待通知取件',
    service: 501,
    ...waiting,
    items: { '60 公分以下': 2 },
    request: { order_contacts: recipients.slice(0, 2) },
  },
]

/**
 * Undefined for an order that isn't one of the samples, so each caller brings its own default.
 */
const sampleOf = ({ id }: Order) => samples.find((sample) => sample.id === id)

/**
 * Makes the handler for one carrier, so that both pick-up routes share the same checks and differ
 * only in the mode they accept.
 */
const requestPickUp = (mode: string) => (request: Request) => {
  const order = findOwnOrder(request.world, request.device, request.number('orderId'))
  if (order.processMode !== mode) throw new Refusal(400000, '這筆訂單不是由此物流商寄送')
  // An order that costs nothing needs no payment; any other must be paid before the carrier is
  // called.
  if (isCancelled(order) || (order.cost > 0 && !order.paidAt)) throw new Refusal(400000, '這筆訂單不能通知取件')
  // Asking again resets the count to 0, so the next reading is unanswered once more, even after a
  // failure.
  pickUpsIn(request.world).set(order.id, { readings: 0 })
}

/**
 * The app has asked but the carrier hasn't replied yet: success and failure are null, which is
 * different from false.
 */
const unanswered = { PickUpRequested: true, PickUpResponse: false, PickUpSuccess: null, PickUpHasFail: null }
const answered = { PickUpRequested: true, PickUpResponse: true, PickUpSuccess: true, PickUpHasFail: false }

/**
 * Reading the status is what makes time pass here. After a request, the first reading raises the
 * count to 1 and is unanswered; the second makes it 2 and gives the planned outcome, which for a
 * normal order also moves it to stage 10. Later readings repeat the outcome.
 */
function pickUpStatus({ world, device, number }: Request) {
  const order = findOwnOrder(world, device, number('orderId'))
  const request = pickUpsIn(world).get(order.id)
  // Must come before the next check, which would report that no pick-up was ever requested for an
  // order already under way.
  if (!request && order.stage === 10) return answered
  if (!request) return { PickUpRequested: false, PickUpResponse: null, PickUpSuccess: null, PickUpHasFail: null }
  const plan = sampleOf(order)?.plan ?? 'complete'
  // With 'endless' the count isn't raised at all and the answer never comes.
  if (plan === 'endless' || ++request.readings === 1) return unanswered
  if (plan === 'finish') return { ...answered, PickUpSuccess: false, PickUpHasFail: true }
  // The carrier has replied, yet success is null and no failure is reported; this differs from
  // 'finish', where the pick-up has clearly failed.
  if (plan === 'error') return { ...answered, PickUpSuccess: null }
  // Guards the move because this runs on every later reading too: an order already in stage 10
  // isn't moved again, and one that was cancelled or finished in the meantime isn't reopened.
  if (order.stage !== 10 && !isCancelled(order) && !isDone(order)) moveOrder(order, 10)
  return answered
}

function logisticsRecord(order: Order): LogisticsRecord {
  // The first package's state wins, then 配送中 for a sample with a step, then 待取件. The comparison
  // with undefined lets step 0 count as a step.
  const name = sampleOf(order)?.packages?.[0] ?? (sampleOf(order)?.step !== undefined ? steps[3] : '待取件') ?? ''
  return {
    ServiceLogisticStatusName: name,
    TrackingNumber: name === '待取件' && order.processMode === 'TCatLogistic' ? null : trackingNumber(order),
    PICKUP_NO: `P${order.id}`,
    ProcessStatus: { IsSuccess: 1, Name: name === '待取件' ? '已收到資料' : name },
    Status: name,
  }
}

/**
 * One record per package state of the sample. For 45_009 that is a package without a number yet,
 * one waiting with a number, and one that failed with a message.
 */
function listPackages({ world, device, number }: Request): Parcel[] {
  const order = findOwnOrder(world, device, number('orderId'))
  // An order that isn't a sample has one package waiting for pick-up and no plan.
  const { packages = ['待取件'], plan } = sampleOf(order) ?? {}
  return packages.map((name, place) => {
    // A package fails by its own state or because the whole order's pick-up is planned to fail. A
    // failed one gets no tracking number.
    const hasFailed = name === '寄件失敗' || plan === 'finish'
    return {
      ServiceLogisticStatusName: name,
      TrackingNumber: hasFailed || name === '尚未取得託運單號' ? null : trackingNumber(order, place),
      KTJPickUpSuccess: !hasFailed,
      KTJPickUpCancel: false,
      KTJProcessEnd: false,
      KTJPickUpFailMessage: hasFailed ? '收件人地址不完整，請取消訂單後重新下單。' : null,
      Details: [{ Price: 130 }],
    }
  })
}

/**
 * Undoes the contact ids made in orderRecord.ts, where the last digit is the contact's position:
 * 450092 / 10 rounded down gives order 45009. findOwnOrder then checks that id against the
 * member's device.
 */
const orderOfContact = ({ world, device, number }: Request) =>
  findOwnOrder(world, device, Math.floor(number('OrderContactId') / 10))

function parcelProgress(request: Request): ParcelProgress {
  const order = orderOfContact(request)
  // Without a sample the parcel stands at step 0, so just the first entry below is filled in.
  const { step = 0, detail } = sampleOf(order) ?? {}
  // Stays empty if the order has no progress in its sample detail.
  const latest = detail?.LogisticOrderServiceInfo?.ProgressDetailList[0]?.ServiceProgress ?? ''
  const [contact = recipients[0]] = order.request.order_contacts ?? []
  // Each step up to the present one gets a station and a time, half a day apart: at step 3 the
  // offsets are -1.5, -1, -0.5 and 0 days. Later steps keep their name but have empty updates. The
  // present step shows the latest progress in place of its fixed name, so 45_008 at step 2 shows
  // 配送異常 there and is flagged as abnormal.
  return {
    OrderId: order.id,
    OrderContactId: order.id * 10,
    ContactName: contact?.name ?? '',
    ContactPhone: contact?.phone ?? '',
    ContactTel: contact?.tel ?? '',
    ContactAddress: contact?.address ?? '',
    TrackingNumber: trackingNumber(order),
    PickUpNO: `P${order.id}`,
    SendDays: 1,
    LastProgressRate: latest,
    ProgressRateList: steps.map((name, place) => ({
      ServiceLogisticStatusName: place === step ? latest : name,
      ServiceLogisticStatusIsAbnormal: place === step && latest === '配送異常',
      LogisticUpdateStatusName: place <= step ? name : '',
      LogisticUpdateStation:
        place <= step ? (['板橋營業所', '板橋營業所', '桃園轉運中心', '臺中營業所'][place] ?? '') : '',
      LogisticUpdateStatusDateTime:
        place <= step
          ? dateText(inDays((place - step) / 2))
              .slice(0, 16)
              .replace('T', ' ')
          : '',
      IsNowProgress: place === step,
    })),
  }
}

const scheme = 'DeviceToken'
/**
 * as const keeps the type 'id' and doesn't widen it to string, so that the shared object still
 * fits the routes' field types.
 */
const query = { orderId: 'id' } as const

export default {
  title: '到府服務：寄件訂單',
  seed: (world) => samples.forEach((sample) => addSampleOrder(world, sample)),
  routes: {
    ecommerce: [
      { method: 'POST', path: '/v2/KTJ/KTJPickUpRequest', scheme, query, answer: requestPickUp('KTJLogistic') },
      { method: 'POST', path: '/v2/KTJ/TCatPickUpRequest', scheme, query, answer: requestPickUp('TCatLogistic') },
      { method: 'GET', path: '/KTJ/GetKTJPickUpStatus', scheme, query, answer: pickUpStatus },
      {
        method: 'GET',
        path: '/Order/GetLogistics',
        query: { OrderSn: 'text' },
        // Looks the order up by its serial number, not its id. An unknown number gives an empty
        // list, not a refusal.
        answer({ world, text }) {
          const order = ordersIn(world).find(({ sn }) => sn === text('OrderSn'))
          return { Response: { Data: order ? [logisticsRecord(order)] : [] } }
        },
      },
      {
        method: 'GET',
        path: '/v2/Order/GetTCatLogistics',
        scheme,
        query: { OrderContactId: 'id' },
        // Wraps the one record in a list, the shape that GetLogistics also uses for its Data.
        answer: (request) => ({ Data: [logisticsRecord(orderOfContact(request))] }),
      },
      {
        method: 'GET',
        path: '/Order/GetTCatOrderContactSummaryUserView',
        scheme,
        query: { orderId: 'id', orderSn: 'text', pairLogistics: 'text' },
        answer: listPackages,
      },
      {
        method: 'GET',
        path: '/KTJ/GetOrderLogisticDetail',
        scheme,
        query: { OrderContactId: 'id' },
        answer: parcelProgress,
      },
    ],
  },
  samples: samplePages(samples),
} satisfies Area
