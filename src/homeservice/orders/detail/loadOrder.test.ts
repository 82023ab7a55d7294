import { expect, it } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { payOnce } from '@/shell/dialogs/sendOnce'
import { orderRecords, paid, unpaid } from './orderFixtures'
import { bookPayment, loadOrder } from './loadOrder'

type Order = NonNullable<Parameters<typeof orderRecords>[0]>['order']

/** A back end whose other lists are empty. */
function serve(order: Order, answers: Parameters<typeof fakeBackEnd>[0] = {}, detail = {}) {
  const { orderDetailData, introData } = orderRecords({ order })
  return fakeBackEnd({
    '/GetOrderDetailsInfo': () => success({ ...orderDetailData, ...detail }),
    '/GetMainDetail': () => success(introData),
    '/Images': () => success({ OrderJob: null, OrderCase: null }),
    ...answers,
    '': () => success(null),
  })
}

it('reads an unpaid order again once a payment may have been booked, and a paid one only for its shipping date', async () => {
  const book = async (before: Order, after: Order) => {
    serve(before)
    const order = await loadOrder('1')
    const { to } = serve(after)
    const booked = await bookPayment(order, Promise.resolve())
    return [booked?.orderDetailData.CustomerOrders.PaymentStatus.Name, to('RetryPaidEvent').length, to('').length]
  }
  const goods = { IsProductModeOrder: true }
  const shipped = { ...goods, OrderShipment: { EstimatedShippingDate: '2026-03-01' } } as Order
  expect(await book({ PaymentStatus: unpaid }, { PaymentStatus: paid })).toEqual(['已付款', 0, 1])
  expect(await book({ PaymentStatus: unpaid }, { PaymentStatus: unpaid })).toEqual([undefined, 0, 1])
  expect(await book(goods, shipped)).toEqual(['已付款', 1, 2])
  expect(await book(shipped, shipped)).toEqual([undefined, 0, 0])
})

it('gives no half-loaded order, and keeps the question that follows a rating for the next load', async () => {
  const store = useAppStore()
  store.setCheckIsNPSPopupOpen(1)
  const scores = { '/GetOrderScore': () => success([{ score_id: 7, score: 5 }]) }
  const asks = { '/CheckOrderHasFullScoreAndRandomNPS': () => success(true) }
  serve({ process_id: 2 }, { ...scores, ...asks, '/GetOrderStatus': () => refused(500000, 500) })
  await expect(loadOrder('1')).rejects.toThrow()

  serve({ process_id: 2 }, { ...scores, ...asks })
  expect((await loadOrder('2')).asksForNps).toBeNull() // another rated order
  expect(await loadOrder('1')).toMatchObject({ asksForNps: true, orderScore: { score: 5 } })
  expect((await loadOrder('1')).asksForNps).toBeNull()
})

it("doesn't ask about an order that has no rating", async () => {
  useAppStore().setCheckIsNPSPopupOpen(1)
  const { to } = serve({ process_id: 9 })
  expect((await loadOrder('1')).asksForNps).toBeNull()
  expect([to('RandomNPS').length, useAppStore().checkIsNPSPopupOpen]).toEqual([0, false])
})

it('offers no payment again while the back end has not booked it, but each later one', async () => {
  const load = async (Name: string, cost: number, AmountToPay: number) => {
    const PaymentStatus = { Id: 1, Name, CanPay: AmountToPay > 0, HasFullPayment: !AmountToPay }
    serve({ cost, PaymentStatus }, {}, { Payment: { AmountToPay } })
    return (await loadOrder('1')).orderDetailData.CustomerOrders.PaymentStatus.Name
  }
  const pay = (amount: number, booked: number) =>
    payOnce({ subject: 'order 1', title: '清潔', way: 'card', amount, booked }, () => Promise.resolve('paid'))
  expect(await load('未付款', 500, 500)).toBe('未付款')
  await pay(500, 0)
  expect(await load('未付款', 500, 500)).toBe('付款確認中')
  expect(await load('未付款', 600, 600)).toBe('付款確認中')
  expect(await load('待補款', 900, 400)).toBe('待補款')
  await pay(400, 500)
  expect(await load('待補款', 900, 400)).toBe('付款確認中')
  expect(await load('待補款', 1200, 300)).toBe('待補款')
  await pay(300, 900)
  expect(await load('已付款', 1200, 0)).toBe('已付款')
  expect(await load('待補款', 1200, 800)).toBe('待補款') // also if the cost leaves out what was added
})

it('shows an order without a payment status, but lets nobody pay it', async () => {
  serve({ PaymentStatus: undefined })
  const { CustomerOrders } = (await loadOrder('1')).orderDetailData
  expect(CustomerOrders.PaymentStatus).toMatchObject({ CanPay: false, HasFullPayment: false })
})
