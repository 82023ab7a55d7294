import { defineData, type Area } from '../../../area.ts'
import { Refusal } from '../../../endpoint.ts'
import { findOwnOrder, isDone } from '../../../world/orders.ts'

/** The answers to the NPS question, by order. */
const npsScoresIn = defineData(() => new Map<number, number>())

const scheme = 'DeviceToken'

export default {
  title: '到府服務：推薦意願',
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/Order/CheckOrderHasFullScoreAndRandomNPS',
        scheme,
        query: { OrderId: 'id' },
        // Not at random, so that both cases can be tried: orders with an even id are asked once.
        answer({ world, device, number }) {
          const { id } = findOwnOrder(world, device, number('OrderId'))
          return id % 2 === 0 && !npsScoresIn(world).has(id)
        },
      },
      {
        method: 'POST',
        path: '/Order/UpdateOrderNpsScore',
        scheme,
        body: { OrderId: 'id', NpsScore: 'number' },
        answer({ world, device, number }) {
          const order = findOwnOrder(world, device, number('OrderId'))
          const score = number('NpsScore')
          if (!isDone(order) || !Number.isInteger(score) || score < 0 || score > 10)
            throw new Refusal(400000, '分數不正確')
          npsScoresIn(world).set(order.id, score)
        },
      },
    ],
  },
} satisfies Area
