/*
 * Seeds sample orders that await a payment and lets a tester change what the app meets when it
 * pays them. The busy-bank flag is kept by world: one action flips it and a route reports it. The
 * other action raises an order's cost, and with it the amount of a payment request that is already
 * open. The same sample list feeds the seed, the sample pages and the titles in that action's
 * menu.
 */
import { randomUUID } from 'node:crypto'
import { defineData, type Area } from '../../../area.ts'
import { requirePositive } from '../../../inputs.ts'
import { amountToPay, findOrder, findOwnOrder, ordersIn } from '../../../world/orders.ts'
import { failedPlan, planPeriod } from './orderRecord.ts'
import { addSampleOrder, samplePages, type OrderSample } from './sampleOrder.ts'

/** Whether the app should warn of busy banks before a payment. */
const busyBanksIn = defineData(() => ({ isOn: false }))

/**
 * Spread before a sample's own fields, so the first sample can replace `items` and keep the rest.
 */
const cleaning = { service: 101, items: { '4 小時全室清潔': 1 }, daysAgo: 0.2 }
/**
 * These ids must agree with paymentNames in serviceDetail.ts, which has 1 for 信用卡, 5 for 全盈+PAY
 * and 7 for Google Pay.
 */
const [card, wallet, googlePay] = [1, 5, 7]

/**
 * Order 45504 asks for one hour, priced at 500 in serviceOptions.ts, while its card option needs
 * at least 1000.
 */
const samples: (OrderSample & { title: string })[] = [
  {
    id: 45_501,
    title: '未付款：信用卡',
    ...cleaning,
    items: { '4 小時全室清潔': 1, 落地窗與紗窗: 2 },
    choices: ['有貓或狗', '廚房'],
    answers: { 給清潔師的話: '貓咪會躲在臥室。' },
    payment: card,
  },
  { id: 45_502, title: '未付款：全盈+PAY', ...cleaning, payment: wallet },
  { id: 45_503, title: '未付款：Google Pay', ...cleaning, payment: googlePay },
  {
    id: 45_504,
    title: '未付款：金額低於付款方式的下限',
    service: 103,
    items: { '家事服務 1 小時': 1 },
    payment: card,
    customerOrder: {
      PaymentSetting: {
        OrderPaymentOptions: [
          {
            PaymentTypeId: card,
            PaymentTypeName: '信用卡',
            PaymentTiming: 'AfterOrderEstablished',
            MinimumOrderAmountOfEnablePaymentType: 1000,
          },
        ],
      },
    },
  },
  { id: 45_505, title: '待補款', ...cleaning, payment: card, isPaid: true, extraDue: 400, stages: [1, 7, 10] },
  { id: 45_506, title: '特約方案：未付款', service: 704, items: { 寵物美容套票: 1 }, payment: card },
  { id: failedPlan, title: '特約方案：啟用會失敗', service: 704, items: { 寵物美容套票: 1 }, payment: card },
]

const scheme = 'DeviceToken'

export default {
  title: '到府服務：稍後付款',
  seed: (world) => samples.forEach((sample) => addSampleOrder(world, sample)),
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/Payment/TappayAlertRecord/CheckIsOpen',
        scheme,
        answer: ({ world }) => busyBanksIn(world).isOn,
      },
      {
        method: 'GET',
        path: '/Order/GetAppointedStoreData',
        scheme,
        query: { orderId: 'id' },
        answer: ({ world, device, number }) => planPeriod(findOwnOrder(world, device, number('orderId'))),
      },
    ],
  },
  actions: {
    raiseOrder: {
      title: '客服調高一筆未付款訂單的金額',
      inputs: {
        order: {
          label: '訂單',
          // Worked out from the world as it is now, so an order with nothing left to pay isn't
          // offered. Orders that aren't samples are labelled with their sn.
          options: (world) =>
            ordersIn(world)
              .filter((order) => amountToPay(order) > 0)
              .map(({ id, sn }) => ({ value: `${id}`, label: samples.find((each) => each.id === id)?.title ?? sn })),
        },
        by: { label: '調高', initial: '3000' },
      },
      run({ world, text, number }) {
        const order = findOrder(world, text('order'))
        // The cost must rise before amountToPay is read below. If requirePositive throws, the
        // assignment doesn't happen and the order keeps its cost.
        order.cost += requirePositive(number('by'))
        // An open request is replaced as a whole, with a new hash code, so that its amount follows
        // the new cost. An order without a request gets none here.
        if (order.paymentRequest) order.paymentRequest = { hashCode: randomUUID(), amount: amountToPay(order) }
        return `${order.sn} 現在是 ${order.cost} 元。`
      },
    },
    toggleBusyBanks: {
      title: '銀行端繁忙的提醒',
      run({ world }) {
        // The object is changed in place, so the route's next read through busyBanksIn sees the
        // new value.
        const banks = busyBanksIn(world)
        banks.isOn = !banks.isOn
        return banks.isOn ? '付款前會提醒銀行端繁忙。' : '付款前不再提醒。'
      },
    },
  },
  samples: samplePages(samples),
} satisfies Area
