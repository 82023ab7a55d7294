/*
 * Answers the list, the detail and the stages of orders, and seeds the sample orders for those
 * pages. The routes find orders in the world and hand them to the record builders, which shape the
 * answer. These three go by the device: the list filters by its member, the other two use
 * findOwnOrder.
 */
import type { Area } from '../../area.ts'
import type { Request } from '../../endpoint.ts'
import { picture } from '../../files.ts'
import { findOrder, findOwnOrder, ordersIn } from '../../world/orders.ts'
import { orderDetail, orderSummary, stagesOf } from './orderRecord.ts'
import { addDetailSamples, detailSamples } from './detailSamples.ts'
import { samplePages } from './sampleOrder.ts'

function listOrders({ world, device, number }: Request) {
  // filter returns a new array, so the in-place sort below leaves the world's own list as it is.
  const own = ordersIn(world).filter(({ memberId }) => memberId === device.member)
  // Pages count from 1: page 2 with 10 rows starts at 10 and ends before 20. A page past the end
  // is empty.
  const start = (number('page') - 1) * number('rows')
  const newestFirst = own.sort((a, b) => b.createdAt - a.createdAt)
  return { Orders: newestFirst.slice(start, start + number('rows')).map(orderSummary) }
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
        // A missing amount and 0 both give false.
        answer: ({ world, number }) => Boolean(findOrder(world, number('OrderId')).refundedAmount),
      },
    ],
  },
  samples: samplePages(detailSamples),
} satisfies Area
