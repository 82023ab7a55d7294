/*
 * Shows the buyer a vendor's quotation, takes the answer to it, and lets a sandbox action replace
 * it with a dearer one. An order holds one quotation at a time, and its state decides what is
 * possible: only an open one can be answered. Accepting prices the quoted lines, spends the
 * discounts and moves the order on, while rejecting just records the answer. Both go through the
 * same lookup, which ties the request to the device's own order and to the quotation's id.
 */
import type { Quotation } from '../../../../src/backend/records/orders.ts'
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { findOrder, findOwnOrder, moveOrder, ordersIn, type Order, type OrderQuotation } from '../../../world/orders.ts'
import { findService } from '../../../world/services.ts'
import { spendDiscounts } from './createOrder.ts'
import { addMoreSamples, orderWithoutPromotions, quotationSamples } from './moreSamples.ts'
import { priceQuotation } from './pricing.ts'

/** The `Status.Id` of the hosts. */
const statusIds = { open: 1, accepted: 2, rejected: 3, cancelled: 4 }

function findQuotation({ world, device, number }: Request) {
  const order = findOwnOrder(world, device, number('orderId'))
  if (!order.quotation) throw new Refusal(404000, '廠商還沒有報價')
  return { order, quotation: order.quotation }
}

/** The quotation that an answer is meant for. */
function findOpenQuotation(request: Request): { order: Order; quotation: OrderQuotation } {
  const { order, quotation } = findQuotation(request)
  // The id tells a replaced quotation from the current one. If the buyer is looking at 7 when the
  // vendor quotes again, the order holds 8 and an answer to 7 is refused.
  if (quotation.id !== request.number('quotationId')) throw new Refusal(404000, '找不到這份報價單')
  // An answer is final, which also keeps the discounts of an accepted quotation from being spent a
  // second time.
  if (quotation.state !== 'open') throw new Refusal(409000, '這份報價單已經回覆過')
  return { order, quotation }
}

function lastQuotation(request: Request): Quotation {
  const { order, quotation } = findQuotation(request)
  const { id, title, type } = findService(order.serviceId)
  return {
    QuotationId: quotation.id,
    Service: { Id: id, TypeId: type, Name: title },
    Status: { Id: statusIds[quotation.state] },
    HasAcceptedQuotation: quotation.state === 'accepted',
    Items: quotation.lines.map(({ priceId, category, name, price, count, promotion }) => ({
      Category: category,
      PriceId: priceId,
      PriceName: name,
      Price: price,
      PriceCount: count,
      Promotion: promotion ? [{ Id: promotion }] : [],
      ProductInfo: null,
    })),
    OrderNote: order.request.note,
  }
}

function accept(request: Request) {
  const { order, quotation } = findOpenQuotation(request)
  const { world, text, number, value } = request
  // A missing coupon number becomes 0, which the pricing reads as no coupon, and points are used
  // only if the flag is exactly true.
  const choice = {
    code: text('DiscountCode'),
    coupon: number('TicketInstanceId') || 0,
    usesPoints: value('UseBonusAndEnterpriseCoin') === true,
  }
  // The pricing can refuse the code or the coupon. It does so before anything is assigned, so the
  // quotation stays open and the buyer can answer again with another choice.
  Object.assign(order, priceQuotation(world, order, quotation.lines, choice))
  // Has to follow the assignment, because it is handed the order and not the choice, and the new
  // discounts are on the order only from then on.
  spendDiscounts(world, order)
  order.request.note = text('Note')
  order.awaitsAnswer = false
  // This is the same object as the order's quotation, so the order changes with it.
  quotation.state = 'accepted'
  moveOrder(order, 7)
}

/**
 * Leaves the order's price and stage as they were.
 */
function reject(request: Request) {
  const { order, quotation } = findOpenQuotation(request)
  order.awaitsAnswer = false
  quotation.state = 'rejected'
  quotation.reason = request.text('Reason')
}

const scheme = 'DeviceToken'

export default {
  title: '到府服務：報價',
  routes: {
    ecommerce: [
      { method: 'GET', path: '/v2/Order/{orderId}/Quotation/Last', scheme, answer: lastQuotation },
      {
        method: 'POST',
        path: '/v2/Order/{orderId}/Quotation/{quotationId}/Accept',
        scheme,
        body: { DiscountCode: 'text?', TicketInstanceId: 'number?', UseBonusAndEnterpriseCoin: 'flag', Note: 'text?' },
        answer: accept,
      },
      {
        method: 'POST',
        path: '/v2/Order/{orderId}/Quotation/{quotationId}/Reject',
        scheme,
        body: { Reason: 'text?' },
        answer: reject,
      },
    ],
  },
  seed: addMoreSamples,
  actions: {
    quoteAgain: {
      title: '廠商重新報價，價格加倍',
      inputs: {
        order: {
          label: '訂單',
          // Offers only orders with an open quotation; the empty array drops the others from the
          // list.
          options: (world) =>
            ordersIn(world).flatMap(({ id, sn, quotation }) =>
              quotation?.state === 'open' ? { value: `${id}`, label: sn } : [],
            ),
        },
      },
      run({ world, text }) {
        const order = findOrder(world, text('order'))
        if (!order.quotation) throw new Refusal(404000, '廠商還沒有報價')
        const { id, lines } = order.quotation
        // Builds a new object with the next id, so the old quotation can no longer be answered.
        // The doubling starts from the current prices: a line at 500 goes to 1000, and to 2000 the
        // next time.
        order.quotation = {
          id: id + 1,
          state: 'open',
          lines: lines.map((line) => ({ ...line, price: line.price * 2 })),
        }
        return `${order.sn} 有新的報價。`
      },
    },
  },
  samples: [
    { title: '訂單列表：超過一頁', address: '/service/serviceOrderList/', as: 'yijun' },
    { title: '訂單列表：沒有訂單', address: '/service/serviceOrderList/', as: 'meiling' },
    { title: '訂單列表：已結束', address: '/service/serviceOrderList/3', as: 'yijun' },
    ...quotationSamples.map(({ id, title, member = 'yijun' }) => ({
      title: `報價：${title}`,
      address: `/service/serviceOrderQuotationDetail/${id}`,
      as: member,
      showsErrors: id === orderWithoutPromotions,
    })),
  ],
} satisfies Area
