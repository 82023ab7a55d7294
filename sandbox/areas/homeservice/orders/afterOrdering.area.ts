/*
 * Plays out what follows an order: the search for staff, and the wait for a parcel's tracking
 * number. Two actions store a plan in the world, and the routes read it at the time of each
 * request, so a new plan also affects orders that already exist. Matching answers at once and
 * reports its result later through the database. The tracking routes work by repeated requests:
 * listParcels refuses until a number is known, and listWriteOffs carries out a planned refund or
 * cancellation.
 */
import { defineData, type Action, type Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { cancelledStage, cancelOrder, findOwnOrder, refund, type Order } from '../../../world/orders.ts'
import { trackingNumber } from '../delivery.ts'
import { searchAgain } from './vendorMatches.ts'

const matchPlans = {
  found: '找到服務人員',
  otherTimes: '只有其他時段',
  nobody: '沒有適合的人員',
  endless: '一直在搜尋',
  refused: '媒合系統忙碌',
}

const trackingPlans = {
  atOnce: '立刻取得',
  empty: '單號還是空的',
  late: '倒數期間才取得',
  never: '倒數結束仍沒有',
  refunded: '取不到，已退款',
  cancelled: '取不到，訂單已取消',
}

/** What happens to the next orders. */
const plansIn = defineData(() => ({ matching: 'found', tracking: 'atOnce' }))

/**
 * Both actions share this form. The keys of the plans are the values that the routes compare with,
 * and the labels are only shown.
 */
const choosePlan = (kind: 'matching' | 'tracking', title: string, plans: Record<string, string>): Action => ({
  title,
  inputs: {
    plan: { label: '結果', options: () => Object.entries(plans).map(([value, label]) => ({ value, label })) },
  },
  run({ world, text }) {
    const label = plans[text('plan')]
    if (!label) throw new Refusal(400000, '沒有這種結果')
    plansIn(world)[kind] = text('plan')
    return `接下來的訂單：${label}。`
  },
})

const searchTime = 3000
const searching = 1
/**
 * Plans without an entry have no result to report: an endless search keeps its searching status,
 * and a refused one never gets that far.
 */
const matchResults: Partial<Record<string, { MatchStatus: { Id: number }; MatchType: { Id: number } | null }>> = {
  found: { MatchStatus: { Id: 2 }, MatchType: { Id: 1 } },
  otherTimes: { MatchStatus: { Id: 2 }, MatchType: { Id: 2 } },
  nobody: { MatchStatus: { Id: 6 }, MatchType: null },
}

/**
 * The refusals come first, so a refused request leaves both the order and the database as they
 * were.
 */
function startMatching({ world, device, databases, number, value }: Request) {
  const order = findOwnOrder(world, device, number('OrderId'))
  const plan = plansIn(world).matching
  if (order.supplierId !== number('SupplierId')) throw new Refusal(400000, '這不是訂單的廠商')
  if (value('SpecifyDate') && value('SpecifyTime')) throw new Refusal(400000, '日期與時段只能擇一')
  if (plan === 'refused') throw new Refusal(500000, '媒合系統忙碌中')

  const result = matchResults[plan]
  // The world gets the final status right away, while the database shows the search as running
  // until the timer ends.
  searchAgain(world, order, result?.MatchStatus.Id ?? searching, plan === 'otherTimes')

  const database = databases['vendor-database']
  const node = ['ECommerce', 'OrderSendJob', String(order.id)]
  // This very object also marks the search. If the same order is matched again within the three
  // seconds, another record takes its place and the first timer writes nothing.
  const record = { OrderMatchResult: { MatchStatus: { Id: searching }, MatchType: null } }
  database.write(node, record)
  // A reset in the meantime has removed the node.
  const finish = () => database.read(node) === record && database.write(node, { OrderMatchResult: result })
  // unref keeps a waiting timer from holding the process open.
  if (result) setTimeout(finish, searchTime).unref()
}

/** How often each order's tracking number has been asked for. */
const trackingReadsIn = defineData(() => new Map<Order, number>())
const readsUntilLateNumber = 8

function listParcels({ world, device, number, text }: Request) {
  const order = findOwnOrder(world, device, number('orderId'))
  if (order.sn !== text('orderSn') || order.processMode !== 'KTJLogistic') throw new Refusal(404000, '找不到託運單')
  // An unpaid order with a cost has no parcels yet. It returns before the count, so these requests
  // don't bring a late number closer.
  if (order.cost > 0 && !order.paidAt) return []
  const plan = plansIn(world).tracking
  const reads = (trackingReadsIn(world).get(order) ?? 0) + 1
  trackingReadsIn(world).set(order, reads)
  // The count includes this request: a late number is refused seven times and given on the eighth.
  // Requests under other plans count too.
  const isKnown = plan === 'atOnce' || plan === 'empty' || (plan === 'late' && reads >= readsUntilLateNumber)
  if (!isKnown) throw new Refusal(500000, '物流商尚未回覆託運單號')
  return [
    {
      ServiceLogisticStatusName: '待通知取件',
      TrackingNumber: plan === 'empty' ? null : trackingNumber(order),
      KTJPickUpSuccess: false,
      KTJPickUpCancel: false,
      KTJProcessEnd: false,
      KTJPickUpFailMessage: null,
      Details: order.lines.map(({ price }) => ({ Price: price })),
    },
  ]
}

/** The app asks for these when a parcel gets no tracking number, so a planned refund or cancellation happens now. */
function listWriteOffs({ world, device, number }: Request) {
  const order = findOwnOrder(world, device, number('OrderId'))
  // False for an order of any other carrier, so neither planned change below can touch it.
  const plan = order.processMode === 'KTJLogistic' && plansIn(world).tracking
  if (plan === 'refunded') refund(order)
  if (plan === 'cancelled') cancelOrder(world, order, '取不到託運單號')
  // The planned change has run by now, so these checks see its outcome. A cancelled order gets an
  // empty list, a paid one an entry of 0, and a refunded one its amount.
  if (order.stage === cancelledStage) return []
  if (order.paidAt) return [{ RefundAmount: 0 }]
  return order.refundedAmount ? [{ RefundAmount: order.refundedAmount }] : []
}

const scheme = 'DeviceToken'

export default {
  title: '到府服務：媒合與託運單號',
  routes: {
    ecommerce: [
      {
        method: 'POST',
        path: '/v2/OrderSendJob/OrderSendJobMatch',
        scheme,
        body: {
          OrderId: 'id',
          SupplierId: 'number',
          SendJobInSpecifyRange: 'flag',
          SpecifyTime: 'list?',
          SpecifyDate: 'list?',
        },
        answer: startMatching,
      },
      {
        method: 'GET',
        path: '/Order/GetKTJOrderContactSummaryUserView',
        scheme,
        query: { orderId: 'id', orderSn: 'text', pairLogistics: 'text' },
        answer: listParcels,
      },
      {
        method: 'GET',
        path: '/Order/GetIntegrationOrderWriteoff',
        scheme,
        query: { OrderId: 'id' },
        answer: listWriteOffs,
      },
    ],
  },
  actions: {
    planMatching: choosePlan('matching', '設定家電清洗的媒合結果', matchPlans),
    planTracking: choosePlan('tracking', '設定嘉里快遞託運單號的結果', trackingPlans),
  },
} satisfies Area
