/*
 * Takes payment for charging bills in three ways: a token sent by the app, a direct charge from
 * the cashier page, and a card payment that passes a bank page first. They all end in pay, which
 * alone marks a bill as paid. The bank way takes two requests: startVerification stores the order
 * under a new id and hands out the bank page's address, then verify trades that id for the order
 * and sends the browser on to success or failure.
 */
import { randomUUID } from 'node:crypto'
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { site } from '../../site.ts'
import type { World } from '../../world/world.ts'
import { bankCode } from '../homeservice/orders/payments.ts'
import { paidOnline } from './chargers.ts'
import { amountsOf } from './charges.ts'
import { ownOrder } from './charging.area.ts'
import { billStatuses, ordersIn, type Order } from './records.ts'

/** Card payments that wait for the bank's verification: the order by the payment's id. */
const verificationsIn = defineData(() => new Map<string, number>())

/**
 * These numbers are stored in an order's paid.method; the sample orders in records.ts use the same
 * two.
 */
const methods = { card: 1, googlePay: 2 }

function findOrder(world: World, orderId: number) {
  const order = ordersIn(world).find(({ id }) => id === orderId)
  if (!order) throw new Refusal(404000, '找不到這筆帳單')
  return order
}

/**
 * A bill that is still being written, waived or already paid fails the first test. Order 7111 has
 * the status unpaid but is settled with the management fee, so the second test keeps it out.
 */
const isUnpaid = ({ billStatus, contractMode }: Order) =>
  billStatus === billStatuses.unpaid && contractMode === paidOnline

/** A bill is charged once, whatever amount the app or the page has shown. */
function pay(order: Order, method: number) {
  // Checking and marking happen without a pause between them, so a second payment finds the bill
  // paid and is refused.
  if (!isUnpaid(order)) throw new Refusal(400000, '這筆帳單不需要付款')
  order.billStatus = billStatuses.paid
  order.paid = { at: Date.now(), method }
}

function payByPrime(request: Request) {
  const order = ownOrder(request)
  // The text holds a token and an amount with a colon between them. For a fee of 120,
  // prime-accepted:120 passes and prime-accepted:100 does not; without a colon the amount becomes
  // NaN, which equals nothing.
  const [token, shownAmount] = request.text('Prime').split(':')
  const isAccepted = token === 'prime-accepted' && Number(shownAmount) === amountsOf(request.world, order).TotalFee
  if (!isAccepted) throw new Refusal(400000, '銀行拒絕了這筆交易')
  pay(order, methods.googlePay)
}

function startVerification({ world, number, header }: Request) {
  const order = findOrder(world, number('OrderId'))
  // Refuses early, before the user is sent to the bank. The bill itself stays unchanged until
  // verify.
  if (!isUnpaid(order)) throw new Refusal(400000, '這筆帳單不需要付款')
  const id = randomUUID()
  verificationsIn(world).set(id, order.id)
  return { BankPage: `http://${header('host')}/hosts/charging-bank/verify?charge=${id}` }
}

function verify({ world, text, header }: Request) {
  const orderId = verificationsIn(world).get(text('Charge'))
  if (orderId === undefined) throw new Refusal(404000, '這筆交易已經失效')
  // Removed before the code is compared, so an id serves for one attempt and a wrong code uses it
  // up too.
  verificationsIn(world).delete(text('Charge'))
  const isVerified = text('Code') === bankCode
  // pay tests the bill again, since it may have been paid in another way while the bank page was
  // open.
  if (isVerified) pay(findOrder(world, orderId), methods.card)
  return { Next: `http://${header('host')}/hosts/cashier/#/${isVerified ? 'paymentSuccess' : 'paymentFail'}` }
}

/**
 * Shared by the cashier's routes; as const keeps the literal type 'id' instead of widening it to
 * string.
 */
const body = { OrderId: 'id' } as const

export default {
  title: '社區充電：付款',
  hosts: {
    cashier: site(`${import.meta.dirname}/cashier.html`, '付款', [
      {
        method: 'POST',
        path: '/ChargingBill',
        body,
        answer({ world, number }) {
          const order = findOrder(world, number('OrderId'))
          return { Number: order.id, Amount: amountsOf(world, order).TotalFee, IsUnpaid: isUnpaid(order) }
        },
      },
      {
        method: 'POST',
        path: '/ChargingPay',
        body,
        // Charges at once as a card payment, without the bank page.
        answer: ({ world, number }) => pay(findOrder(world, number('OrderId')), methods.card),
      },
      { method: 'POST', path: '/ChargingVerify', body, answer: startVerification },
    ]),
    'charging-bank': site(`${import.meta.dirname}/../homeservice/orders/card-bank.html`, '信用卡 3D 驗證', [
      { method: 'POST', path: '/Verify', body: { Charge: 'text', Code: 'text' }, answer: verify },
    ]),
  },
  routes: {
    core: [
      {
        method: 'POST',
        path: '/EvCharging/Orders/{orderId}/Bill/Pay',
        scheme: 'CommunityUserToken',
        body: { Prime: 'text', PayMethod: 'number' },
        answer: payByPrime,
      },
    ],
  },
  samples: [
    { title: '充電紀錄', address: '/chargingStation/chargingRecord', as: 'yijun' },
    { title: '未付款的充電', address: '/chargingStation/chargingRecordInfo/7114', as: 'yijun' },
    { title: '由管理費支付的充電', address: '/chargingStation/chargingRecordInfo/7111', as: 'yijun' },
    { title: '私人充電樁的排程充電', address: '/chargingStation/chargingRecordInfo/7112', as: 'yijun' },
    { title: '成功的排程', address: '/chargingStation/chargingScheduleHistory/501', as: 'yijun' },
    { title: '失敗的排程', address: '/chargingStation/chargingScheduleHistory/510', as: 'yijun' },
    { title: '沒有充電紀錄', address: '/chargingStation/chargingRecord', as: 'guanting' },
  ],
} satisfies Area
