/*
 * Lists the serial numbers of voucher orders in masked form and reveals them one at a time. The
 * numbers aren't stored: numbersOf computes them from the order's id and a line's count, so the
 * GET that lists them and the POST that reveals one agree only while both pass the same values.
 * Both calls find the order through findBySn, by its sn and the device's member.
 */
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { ordersIn } from '../../../world/orders.ts'
import { addSampleOrder, samplePages, type OrderSample } from './sampleOrder.ts'

/**
 * Fields written after this spread win, as with the stages of the third sample.
 */
const voucher = { service: 605, isPaid: true, stages: [1, 7, 10] }

const samples: (OrderSample & { title: string })[] = [
  { id: 45_301, title: '序號商品：已發送', ...voucher, items: { 當季水果電子券: 2 } },
  { id: 45_302, title: '序號商品：很多序號', ...voucher, items: { 當季水果電子券: 5 }, daysAgo: 6 },
  { id: 45_303, title: '序號商品：發送中', ...voucher, items: { 當季水果電子券: 1 }, stages: [1], daysAgo: 0.1 },
]

const awaitsNumbers = 45_303
/** Its second number can't be revealed. */
const withFailure = 45_302

/**
 * An unknown sn and another member's order get the same refusal.
 */
function findBySn({ world, device, text }: Request) {
  const order = ordersIn(world).find(({ sn, memberId }) => sn === text('orderSn') && memberId === device.member)
  if (!order) throw new Refusal(404000, '找不到這筆訂單')
  return order
}

/** Two for each voucher: it can be shared. */
const numbersOf = (orderId: number, count: number) =>
  Array.from({ length: count * 2 }, (_, place) => ({
    id: orderId * 100 + place,
    number: `FRUIT-${orderId % 1000}${place}-${((orderId + place) * 7919) % 100_000}`,
  }))

const scheme = 'DeviceToken'

export default {
  title: '到府服務：序號商品',
  seed: (world) => samples.forEach((sample) => addSampleOrder(world, sample)),
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/v1/Order/{orderSn}/SerialNumbers',
        scheme,
        query: { orderSn: 'text' },
        // For order 45301 with two vouchers, numbersOf gives the ids 4530100 to 4530103. The first
        // number is FRUIT-3010-38619, and the mask keeps FRUIT-301 and turns the other seven
        // characters into asterisks.
        answer(request) {
          const { id, lines, paidAt } = findBySn(request)
          // An order without a payment time has no numbers to show either; its lines then carry
          // empty lists.
          const HasDispatched = id !== awaitsNumbers && Boolean(paidAt)
          return {
            HasDispatched,
            NeedSerialNumberArea: true,
            OrderDetails: lines.map(({ name, count }) => ({
              OrderDetailPriceName: name,
              SerialNumbers: HasDispatched
                ? numbersOf(id, count).map((each) => ({
                    SerialNumberId: each.id,
                    MaskedSerialNumber: `${each.number.slice(0, 9)}${'*'.repeat(each.number.length - 9)}`,
                  }))
                : [],
            })),
          }
        },
      },
      {
        method: 'POST',
        path: '/v1/Order/{orderSn}/SerialNumber/{serialNumberId}',
        scheme,
        query: { orderSn: 'text', serialNumberId: 'id' },
        answer(request) {
          const { id, lines } = findBySn(request)
          const wanted = request.number('serialNumberId')
          // An order without lines counts as 0 vouchers, so whatever id is asked for is refused.
          const found = numbersOf(id, lines[0]?.count ?? 0).find((each) => each.id === wanted)
          // The last two digits of an id are the number's place, counted from 0, so a remainder of
          // 1 means the second: 4530201 for order 45302.
          if (!found || (id === withFailure && wanted % 100 === 1)) throw new Refusal(500000, '序號系統忙碌中')
          return { SerialNumber: found.number }
        },
      },
    ],
  },
  samples: samplePages(samples),
} satisfies Area
