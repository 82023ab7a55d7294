/*
 * Answers the member's requests about existing orders and lets the sandbox play the vendor who
 * finishes one. The routes look an order up, mostly through findOwnOrder with the member's device,
 * and hand it to orderRecord.ts for the list, page and history records. State lives on the orders
 * in the world: cancelling, retrying a payment, marking as read and finishing change them there,
 * so the next reading shows the result. A few sample orders are recognised by their id and get a
 * fixed outcome instead of the normal one.
 */
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { picture } from '../../../files.ts'
import type { State } from '../../../state.ts'
import {
  amountToPay,
  cancelOrder,
  findOrder,
  findOwnOrder,
  isCancelled,
  isDone,
  markPaid,
  moveOrder,
  ordersIn,
  type Order,
} from '../../../world/orders.ts'
import { findService } from '../../../world/services.ts'
import { inDays, zonedText } from '../../../world/time.ts'
import { orderDetail, orderSummary, stagesOf } from './orderRecord.ts'
import { addDetailSamples, cancelRefusals, detailSamples, unconfirmedShipment } from './detailSamples.ts'
import { samplePages } from './sampleOrder.ts'

/**
 * Pages count from 1: page 2 with 10 rows starts at index 10 and ends before 20. A page past the
 * end gives an empty list, not a refusal.
 */
function listOrders({ world, device, number }: Request) {
  const own = ordersIn(world).filter(({ memberId }) => memberId === device.member)
  const start = (number('page') - 1) * number('rows')
  // The filter above has already made a new array, so this in-place sort doesn't reorder the
  // world's own orders.
  const newestFirst = own.sort((a, b) => b.createdAt - a.createdAt)
  return { Orders: newestFirst.slice(start, start + number('rows')).map(orderSummary) }
}

/**
 * Stage numbers as they are stored on the order and shown as process_id.
 */
const [doneStage, inServiceStage] = [2, 10]
const driverIsOnTheWay = 406

/**
 * The sample ids are checked before the order's state, so those orders give their planned refusal
 * whatever has happened to them. Only an order that passes all the checks is really cancelled,
 * with the member's note.
 */
function cancelByMember({ world, device, number, text }: Request) {
  const order = findOwnOrder(world, device, number('OrderId'))
  if (order.id === cancelRefusals.byKTJ) throw new Refusal(500010, '嘉里快遞已指派司機')
  if (order.id === cancelRefusals.byTCat) throw new Refusal(500502, '黑貓宅急便已指派司機')
  if (order.id === cancelRefusals.other) throw new Refusal(500000, '系統忙碌中')
  if (isCancelled(order) || isDone(order)) throw new Refusal(400000, '這筆訂單無法取消')
  // A partly successful cancellation: one parcel is cancelled and one isn't. The order itself
  // isn't changed, so it stays open and a second attempt gets the same answer.
  if (order.id === cancelRefusals.partly) {
    const parcels = [true, false].map((CancelSuccess) => ({ StatusCode: driverIsOnTheWay, CancelSuccess }))
    return { ResultStatus: 2, TCatCancelResultList: parcels }
  }
  cancelOrder(world, order, text('Note'))
  return { ResultStatus: 1, TCatCancelResultList: [] }
}

/** Processes a payment again, which sets the date on which the goods are sent. */
function retryPaidEvent({ world, device, number }: Request) {
  const order = findOwnOrder(world, device, number('OrderId'))
  // An unpaid order, or the sample whose shipment stays unconfirmed, is left as it is without a
  // refusal; the caller sees the missing date only when it reads the order again.
  if (!order.paidAt || order.id === unconfirmedShipment) return
  const shipment = { EstimatedShippingDate: zonedText(inDays(3)), LogisticsSupplierName: '', ShipmentSn: '' }
  // The spread keeps other stored fields, such as ScheduleDateList, while a former OrderShipment
  // is replaced. orderHead lets customerOrder win over its own values, which is how this shipment
  // reaches the order page.
  order.customerOrder = { ...order.customerOrder, OrderShipment: { ...shipment, ShipmentTrackingUrl: '' } }
}

/**
 * Values of the booking's reservation field; visitOf treats any other value as the morning.
 */
const [afternoon, evening] = [2, 4]

/** When the vendor came: at the booked hour, or as the booked part of the day began. */
function visitOf({ request: { order_reservation, reservation, reservation_datetime } }: Order) {
  // The morning hour is a string because the number 9 would lose its leading zero and give
  // 9:00:00. An evening booking gives 18:00:00, an afternoon one 13:00:00.
  const hour = reservation === evening ? 18 : reservation === afternoon ? 13 : '09'
  // An exact booked start time wins. Otherwise the first ten characters of the booking, its date,
  // are joined with the hour.
  return order_reservation?.start_time ?? `${reservation_datetime.slice(0, 10)} ${hour}:00:00`
}

/** The vendor has done the work, and has been paid on the spot if nothing was paid before. */
function finishOrder({ world, pushes }: Pick<State, 'world' | 'pushes'>, id: string) {
  const order = findOrder(world, id)
  // Checked before anything is changed, so a refused call neither marks the order as paid nor adds
  // a visit.
  if (isCancelled(order) || isDone(order)) throw new Refusal(409000, '這筆訂單已經結束')
  if (amountToPay(order) > 0) markPaid(order)
  // Dates that are already there are kept; a missing or an empty list gets the one visit.
  if (!order.customerOrder?.ScheduleDateList?.length)
    order.customerOrder = { ...order.customerOrder, ScheduleDateList: [visitOf(order)] }
  // An order passes through stage 10 on its way to 2, unless it is in service already and would be
  // moved there twice.
  if (order.stage !== inServiceStage) moveOrder(order, inServiceStage)
  moveOrder(order, doneStage)
  const message = `${findService(order.serviceId).title}已經完成，歡迎留下您的評價。`
  const additionalData = { FeatureName: 'serviceOrderDetail', Details: { orderId: order.id } }
  // A member may be signed in on several devices, and each of them gets the message under its own
  // pushId. With no such device the order is finished all the same.
  for (const { member, pushId } of world.devices)
    if (member === order.memberId) pushes.send({ title: '訂單完成通知', message, additionalData }, pushId)
  return message
}

const scheme = 'DeviceToken'

export default {
  title: '到府服務：訂單詳情',
  seed: addDetailSamples,
  files: {
    '/line/add-friend.png': picture(
      148,
      44,
      '<rect width="148" height="44" rx="10" fill="#0a746b"/><text x="74" y="28" font-size="16" fill="#fff" text-anchor="middle">＋ 加入好友</text>',
    ),
  },
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/v2/Order/GetOrderInfo',
        scheme,
        query: { page: 'number', rows: 'number' },
        answer: listOrders,
      },
      {
        method: 'GET',
        path: '/v2/Order/GetOrderDetailsInfo',
        scheme,
        query: { orderId: 'id' },
        // The whole request goes along because orderDetail needs its fileUrl to build the photo
        // addresses.
        answer: (request) =>
          orderDetail(findOwnOrder(request.world, request.device, request.number('orderId')), request),
      },
      {
        method: 'GET',
        path: '/Order/GetOrderStatus',
        scheme,
        query: { order_id: 'id' },
        answer: ({ world, device, number }) => stagesOf(findOwnOrder(world, device, number('order_id'))),
      },
      {
        method: 'GET',
        path: '/v2/Order/CheckHasWriteOffData',
        query: { OrderId: 'id' },
        // A missing refund and a refund of 0 both give false.
        answer: ({ world, number }) => Boolean(findOrder(world, number('OrderId')).refundedAmount),
      },
      {
        method: 'PUT',
        path: '/v2/Order/IntegrationCancelOrder',
        scheme,
        body: { OrderId: 'id', Note: 'text' },
        answer: cancelByMember,
      },
      {
        method: 'POST',
        path: '/v2/ProductModeOrder/{OrderId}/RetryPaidEvent',
        scheme,
        body: { OrderId: 'id' },
        answer: retryPaidEvent,
      },
      {
        method: 'POST',
        path: '/Order/UpdateOrderCompletedOrderIsRead',
        scheme,
        body: { OrderId: 'id' },
        // Sets the flag that orderSummary returns as completed_order_is_read. The route answers
        // with no data.
        answer({ world, device, number }) {
          findOwnOrder(world, device, number('OrderId')).isRead = true
        },
      },
    ],
  },
  actions: {
    finishOrder: {
      title: '廠商完成一筆訂單',
      inputs: {
        order: {
          label: '訂單',
          // Leaves out the orders that finishOrder would refuse. The ids become strings for the
          // form, and the reversal puts the orders added last at the top.
          options: (world) =>
            ordersIn(world)
              .filter((order) => !isCancelled(order) && !isDone(order))
              .map(({ id, sn, serviceId }) => ({ value: `${id}`, label: `${findService(serviceId).title} ${sn}` }))
              .reverse(),
        },
      },
      run: (request) => finishOrder(request, request.text('order')),
    },
  },
  samples: samplePages(detailSamples),
} satisfies Area
