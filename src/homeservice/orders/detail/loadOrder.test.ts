import { expect, it } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { payOnce } from '@/shell/dialogs/sendOnce'
import { orderRecords } from './orderFixtures'
import { loadOrder } from './loadOrder'

type Order = NonNullable<Parameters<typeof orderRecords>[0]>['order']

/** A back end whose other lists are empty. */
function serve(order: Order, answers: Parameters<typeof fakeBackEnd>[0] = {}) {
  const { orderDetailData, introData } = orderRecords({ order })
  return fakeBackEnd({
    '/GetOrderDetailsInfo': () => success(orderDetailData),
    '/GetMainDetail': () => success(introData),
    '/Images': () => success({ OrderJob: null, OrderCase: null }),
    ...answers,
    '': () => success(null),
  })
}

it('lets the payment of goods without a shipping date be processed again, once', async () => {
  const { to } = serve({ IsProductModeOrder: true })
  await loadOrder('1', true)
  expect([to('RetryPaidEvent').length, to('GetOrderDetailsInfo').length]).toEqual([1, 2])
})

it('gives no half-loaded order, and keeps the question that follows a rating for the next load', async () => {
  const store = useAppStore()
  store.setCheckIsNPSPopupOpen(1)
  const scores = { '/GetOrderScore': () => success([{ score_id: 7, score: 5 }]) }
  const asks = { '/CheckOrderHasFullScoreAndRandomNPS': () => success(true) }
  serve({ process_id: 2 }, { ...scores, ...asks, '/GetOrderStatus': () => refused(500000, 500) })
  await expect(loadOrder('1', false)).rejects.toThrow()

  serve({ process_id: 2 }, { ...scores, ...asks })
  expect((await loadOrder('2', false)).asksForNps).toBeNull() // another rated order
  expect(await loadOrder('1', false)).toMatchObject({ asksForNps: true, orderScore: { score: 5 } })
  expect((await loadOrder('1', false)).asksForNps).toBeNull()
})

it("doesn't ask about an order that has no rating", async () => {
  useAppStore().setCheckIsNPSPopupOpen(1)
  const { to } = serve({ process_id: 9 })
  expect((await loadOrder('1', false)).asksForNps).toBeNull()
  expect([to('RandomNPS').length, useAppStore().checkIsNPSPopupOpen]).toEqual([0, false])
})

it('offers no payment again while the back end has not booked it, but a later one', async () => {
  const PaymentStatus = { Id: 1, Name: '未付款', CanPay: true, HasFullPayment: false }
  const load = async (status: object, cost = 500) => {
    serve({ cost, PaymentStatus: { ...PaymentStatus, ...status } })
    return (await loadOrder('1', false)).orderDetailData.CustomerOrders.PaymentStatus
  }
  expect(await load({})).toMatchObject({ Name: '未付款', CanPay: true })
  await payOnce({ subject: 'order 1', title: '清潔', amount: 500, booked: 0 }, () => Promise.resolve('paid'))
  expect(await load({})).toMatchObject({ Name: '付款確認中', CanPay: false })
  expect(await load({}, 600)).toMatchObject({ Name: '付款確認中', CanPay: false })
  expect(await load({ Name: '待補款' })).toMatchObject({ Name: '待補款', CanPay: true })
  expect(await load({ Name: '已付款', CanPay: false })).toMatchObject({ Name: '已付款' })
})

it('shows an order without a payment status, but lets nobody pay it', async () => {
  serve({ PaymentStatus: undefined })
  const { CustomerOrders } = (await loadOrder('1', false)).orderDetailData
  expect(CustomerOrders.PaymentStatus).toMatchObject({ CanPay: false, HasFullPayment: false })
})
