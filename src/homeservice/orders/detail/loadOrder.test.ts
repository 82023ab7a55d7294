/*
 * Checks how `loadOrder` gathers an order from many requests: what it waits for, what it reports
 * later through `onLate`, and which failures it survives. `serve` fakes a back end around one
 * order, and a test replaces single answers or wraps `fetch` to hold a request back. The payment
 * tests also go through `payOnce`, whose record of a payment changes the status that the next load
 * shows. State outlives a load in the store and in that record, so the order of the calls within a
 * test matters.
 */
import { expect, it, vi } from 'vitest'
import { $sleep } from '@/base/data'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { showChoices } from '@/device/dialogs/dialogs'
import { NotSent } from '@/shell/dialogs/outcomes'
import { payOnce } from '@/shell/dialogs/sendOnce'
import { orderRecords, paid, unpaid } from './orderFixtures'
import { paymentOf } from '../../payment/payment'
import { loadOrder } from './loadOrder'

// No question opens, and `showChoices` becomes a mock whose calls can be counted.
vi.mock('@/device/dialogs/dialogs')

type Order = NonNullable<Parameters<typeof orderRecords>[0]>['order']

/** A back end whose other lists are empty. */
function serve(order: Order, answers: Parameters<typeof fakeBackEnd>[0] = {}, detail = {}) {
  const { orderDetailData, introData } = orderRecords({ order })
  // The given answers are spread after the usual ones, so a test can replace the order, the
  // service or the images.
  return fakeBackEnd({
    '/GetOrderDetailsInfo': () => success({ ...orderDetailData, ...detail }),
    '/GetMainDetail': () => success(introData),
    '/Images': () => success({ OrderJob: null, OrderCase: null }),
    ...answers,
    '': () => success(null),
  })
}

const goods = { IsProductModeOrder: true }
/**
 * Goods that already have a shipping date, unlike `goods`.
 */
const shipped = { ...goods, OrderShipment: { EstimatedShippingDate: '2026-03-01' } } as Order

it('shows what the back end has booked while it was read', async () => {
  const { orderDetailData } = orderRecords()
  // The first read of the order takes the unpaid state and the second the paid one, so the
  // expected result proves that the order was read again.
  const states = [unpaid, paid]
  serve(
    {},
    {
      '/GetOrderDetailsInfo': () => {
        const CustomerOrders = { ...orderDetailData.CustomerOrders, PaymentStatus: states.shift() }
        return success({ ...orderDetailData, CustomerOrders })
      },
    },
  )
  const { CustomerOrders } = (await loadOrder('1', { onLate: vi.fn() })).orderDetailData
  expect(CustomerOrders.PaymentStatus).toEqual(paid)
})

it('shows goods without waiting for their shipping date, and then tells that they have one', async () => {
  const onLate = vi.fn()
  const { to } = serve(shipped)
  await loadOrder('1', { onLate })
  // The shipping date is known, so there is no reason to process the payment again.
  expect(to('RetryPaidEvent')).toEqual([])

  const { to: toHost } = serve(goods)
  await loadOrder('1', { onLate })
  // A single read shows that the order was returned before anything was done about the missing
  // date; the retry and the call of `onLate` follow.
  expect(toHost('GetOrderDetailsInfo')).toHaveLength(1)
  await vi.waitFor(() => expect(onLate).toHaveBeenCalledOnce())
  expect(toHost('RetryPaidEvent')).toHaveLength(1)
})

it('shows an order without waiting long for the back end to book, and then tells that it has', async () => {
  // Replaced by the promise's `resolve` when the check arrives, so calling `book` lets the held
  // check go on.
  let book = () => {}
  serve({ PaymentStatus: unpaid })
  // Taken after `serve`, so that the wrapper passes requests on to the fake back end.
  const answer = fetch
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    if (address.includes('CheckHasWriteOffData')) await new Promise<void>((resolve) => (book = resolve))
    return answer(address, options)
  })
  const onLate = vi.fn()
  // The check is still held here, so the load has to end without it and show the unpaid state.
  expect((await loadOrder('1', { onLate })).orderDetailData.CustomerOrders.PaymentStatus).toMatchObject(unpaid)
  expect(onLate).not.toHaveBeenCalled()
  book()
  await vi.waitFor(() => expect(onLate).toHaveBeenCalledOnce())
})

it('shows the parcel of an order that is booked as paid while it is read', async () => {
  const parcel = { ServiceProcessMode: { Mode: 'KTJLogistic' }, order_sn: 'S1' } as unknown as Order
  const { orderDetailData } = orderRecords({ order: parcel })
  // Unpaid on the first read and paid on the second; the parcel has to be in the result all the
  // same.
  const states = [unpaid, paid]
  serve(parcel, {
    '/GetOrderDetailsInfo': () => {
      const CustomerOrders = { ...orderDetailData.CustomerOrders, PaymentStatus: states.shift() }
      return success({ ...orderDetailData, CustomerOrders })
    },
    '/GetKTJPickUpStatus': () => success({}),
    '/GetKTJOrderContactSummaryUserView': () => success([{ TrackingNumber: 'K123' }]),
    '/GetLogistics': () => success({ Response: { Data: [{ TrackingNumber: 'K123' }] } }),
  })
  expect((await loadOrder('1', { onLate: vi.fn() })).logistics).toMatchObject({ TrackingNumber: 'K123' })
})

it('reads what the carrier knows of a parcel together with its pick-up', async () => {
  const parcel = { ServiceProcessMode: { Mode: 'KTJLogistic' }, order_sn: 'S1', PaymentStatus: paid, process_id: 1 }
  let answerPickUp = () => {}
  // The carrier's own record is refused, so the tracking number can only come from the contact
  // summary.
  const { to } = serve(parcel, {
    '/GetKTJPickUpStatus': () => success({ PickUpRequested: false }),
    '/GetKTJOrderContactSummaryUserView': () => success([{ TrackingNumber: 'K123' }]),
    '/GetLogistics': () => refused(404000),
  })
  const answer = fetch
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    if (address.includes('GetKTJPickUpStatus')) await new Promise<void>((resolve) => (answerPickUp = resolve))
    return answer(address, options)
  })
  const order = loadOrder('1')
  // The pick-up status is still held back. If the summary were requested after it, this wait would
  // never end well.
  await vi.waitFor(() => expect(to('GetKTJOrderContactSummaryUserView')).toHaveLength(1))
  answerPickUp()
  expect((await order).logistics).toMatchObject({ TrackingNumber: 'K123' })
})

it('processes the payment of goods again once for each page, after the check', async () => {
  const { to } = serve(goods)
  const answer = fetch
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    // The delay makes the check slower than the other answers, so a retry that didn't wait for it
    // would come too early.
    if (address.includes('CheckHasWriteOffData')) await $sleep(100)
    return answer(address, options)
  })
  const retries: number[] = []
  // Notes how many retries had been sent at each call, so a call before the retry would leave a 0.
  const page = { onLate: () => retries.push(to('RetryPaidEvent').length) }
  await loadOrder('1', page)
  await vi.waitFor(() => expect(retries).toEqual([1]))
  await loadOrder('1', page)
  // The second load shares the `page` object of the first and must not retry. This one gets a copy
  // with `hasRetried` reset, as a new page would, and takes the count from 1 to 2.
  await loadOrder('1', { ...page, hasRetried: false })
  await vi.waitFor(() => expect(retries).toEqual([1, 2]))
})

it('reads the serial numbers with the order, and shows it without them if they fail', async () => {
  const codes = { HasDispatched: true, NeedSerialNumberArea: true, OrderDetails: [] }
  const load = async (answer: () => ReturnType<typeof success | typeof refused>) => {
    serve({ ServiceProcessMode: { Mode: 'SerialNumberProduct' }, order_sn: 'S1' }, { '/S1/SerialNumbers': answer })
    return (await loadOrder('1')).codes
  }
  // Three outcomes are kept apart: the codes themselves, null if the back end has none for the
  // order, and 'unknown' if it failed. The load succeeds in each case.
  expect(await load(() => success(codes))).toEqual(codes)
  expect(await load(() => refused(404000))).toBeNull()
  expect(await load(() => refused(500000, 500))).toBe('unknown')
})

it('tells when the booked staff come, also if their profiles fail', async () => {
  const visit = { Date: '2026-03-01', StartTime: '09:30:00', DueTime: '11:30:00', ServiceHour: 2 }
  // The supplier id 7 ties the visit to the booked person.
  const booked = { AuthorizationSupplierIds: [7], ScheduleServiceTime: [{ ...visit, AuthorizationSupplierId: 7 }] }
  const order = { ServiceProcessMode: { Mode: 'Household' }, process_id: 10, ...booked } as Order
  serve(order, { '/Vendor/Info': () => refused(500000, 500) }, { ServiceTask: {} })
  // The hours come from the schedule of the order, so they remain when the profile is refused;
  // only the cards are empty.
  expect((await loadOrder('1')).matching.vendorInfo).toMatchObject([{ serviceHour: 2, cards: [] }])
})

it("takes a parcel's carrier from the service if the order doesn't name it", async () => {
  // The service keeps the fixture's fields and gets the carrier's mode, while the order below has
  // null as its mode.
  const { introData } = orderRecords({ order: {} })
  const service = { ...introData, ServiceProcessMode: { Mode: 'KTJLogistic' } }
  serve({ ServiceProcessMode: null } as unknown as Order, {
    '/GetMainDetail': () => success(service),
    '/GetKTJPickUpStatus': () => success({}),
  })
  expect((await loadOrder('1')).pickUpStatus).not.toBeNull()
})

it('gives no half-loaded order, and keeps the question that follows a rating for the next load', async () => {
  const store = useAppStore()
  // Holds the number of the rated order about which a question is due.
  store.checkIsNPSPopupOpen = 1
  const scores = { '/GetOrderScore': () => success([{ score_id: 7, score: 5 }]) }
  const asks = { '/CheckOrderHasFullScoreAndRandomNPS': () => success(true) }
  // The ratings would answer, but the status fails. The whole load has to be rejected, and the
  // flag must still be there afterwards.
  serve({ process_id: 2 }, { ...scores, ...asks, '/GetOrderStatus': () => refused(500000, 500) })
  await expect(loadOrder('1')).rejects.toThrow()

  serve({ process_id: 2 }, { ...scores, ...asks })
  // Order 2 is rated too, but the flag names order 1, so it neither asks nor uses up the flag.
  expect((await loadOrder('2')).asksForNps).toBeNull() // another rated order
  expect(await loadOrder('1')).toMatchObject({ asksForNps: true, orderScore: { score: 5 } })
  // The load before has used up the flag, so the question comes only once.
  expect((await loadOrder('1')).asksForNps).toBeNull()
})

it("doesn't ask about an order that has no rating", async () => {
  useAppStore().checkIsNPSPopupOpen = 1
  const { to } = serve({ process_id: 9 })
  expect((await loadOrder('1')).asksForNps).toBeNull()
  // No request is sent, and the flag is cleared, so the question doesn't turn up at a later load.
  expect([to('RandomNPS').length, useAppStore().checkIsNPSPopupOpen]).toEqual([0, false])
})

// What is booked is the price less the amount due. A payment counts as pending while the back end
// still asks for the same amount with the same sum booked; if either has moved on, the order can
// be paid again.
it('offers no payment again while the back end has not booked it, but each later one', async () => {
  const load = async (Name: string, cost: number, AmountToPay: number) => {
    const PaymentStatus = { Id: 1, Name, CanPay: AmountToPay > 0, HasFullPayment: !AmountToPay }
    serve({ cost, PaymentStatus }, {}, { Payment: { AmountToPay } })
    return (await loadOrder('1')).orderDetailData.CustomerOrders.PaymentStatus.Name
  }
  // `booked` is the sum that the back end had already booked when this payment was made.
  const pay = (amount: number, booked?: number, outcome = 'paid') => {
    const request = { OrderId: 1, HashCode: 'hash', OrderSn: 'S1' }
    const service = { service_id: 101, service_title: '清潔' }
    const payment = paymentOf({ request, service, amount, booked, paymentName: '', isWanted: () => true })
    return payOnce({ ...payment, way: 'card' }, () => Promise.resolve(outcome))
  }
  expect(await load('未付款', 500, 500)).toBe('未付款')
  await pay(500)
  expect(await load('未付款', 500, 500)).toBe('付款確認中')
  // Only `Date` is faked, so the promises and timers of the load run as usual while the payment
  // becomes a day old.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  expect(await load('未付款', 500, 500)).toBe('未付款') // it may have failed after all
  vi.useRealTimers()
  // 900 less 400 makes 500 booked, so the first payment has arrived and the 400 is a new demand.
  expect(await load('待補款', 900, 400)).toBe('待補款')
  await pay(400, 500)
  expect(await load('待補款', 900, 400)).toBe('付款確認中')
  // Still 500 booked, but 500 due instead of the 400 that was paid, so the status isn't replaced.
  expect(await load('待補款', 1000, 500)).toBe('待補款') // the vendor has changed the balance meanwhile
  // The 400 isn't booked yet, so the buyer is asked first. The mocked dialog gives no answer, and
  // nothing is sent. The single call also shows that the payments before raised no question.
  await expect(pay(500, 500)).rejects.toBeInstanceOf(NotSent)
  expect(showChoices).toHaveBeenCalledOnce()
  // 1200 less 300 makes 900 booked, which covers both the 500 and the 400.
  expect(await load('待補款', 1200, 300)).toBe('待補款')
  await pay(300, 900)
  expect(await load('已付款', 1200, 0)).toBe('已付款')
  // The amount is 300 again, but 1200 is booked instead of 900, so this is a new demand and not
  // the old payment.
  expect(await load('待補款', 1500, 300)).toBe('待補款') // the vendor asks for as much once more
  await pay(300, 1200, 'leftAtBank')
  expect(await load('待補款', 1500, 300)).toBe('待補款') // nobody knows whether that was paid
})

// With a price of 900 and 400 due, 500 is booked, just what was paid. With a price of 500 the sum
// is only 100, so the arrival of the first payment has to be told from the balance status instead.
it.each([
  ['part of', 900],
  ['not part of', 500],
])('knows that an order was booked once a balance is due, which is %s its price', async (_, cost) => {
  // Payments under the same order number were made above and in the previous row, and their
  // records or counted questions would disturb this one.
  localStorage.clear()
  vi.mocked(showChoices).mockClear()
  const request = { OrderId: 1, HashCode: 'hash', OrderSn: 'S1' }
  const service = { service_id: 101, service_title: '清潔' }
  const order = { request, service, paymentName: '', isWanted: () => true }
  const pay = (payment: { amount: number; booked?: number }) =>
    payOnce({ ...paymentOf({ ...order, ...payment }), way: 'card' }, () => Promise.resolve('paid'))
  await pay({ amount: 500 })
  const PaymentStatus = { Id: 1, Name: '待補款', CanPay: true, HasFullPayment: false }
  serve({ cost, PaymentStatus }, {}, { Payment: { AmountToPay: 400 } })
  // This load sees that a balance is due, by which the 500 counts as booked. The payment that
  // follows therefore raises no question.
  await loadOrder('1')
  await pay({ amount: 400, booked: cost - 400 })
  expect(showChoices).not.toHaveBeenCalled()
  expect((await loadOrder('1')).orderDetailData.CustomerOrders.PaymentStatus.Name).toBe('付款確認中')
  // The 400 is now pending itself, so paying it a second time is stopped.
  await expect(pay({ amount: 400, booked: cost - 400 })).rejects.toBeInstanceOf(NotSent)
})

it('shows an order without a payment status, but lets nobody pay it', async () => {
  // The missing status is filled in with both flags false, so code that reads `CanPay` needs no
  // check for undefined.
  serve({ PaymentStatus: undefined })
  const { CustomerOrders } = (await loadOrder('1')).orderDetailData
  expect(CustomerOrders.PaymentStatus).toMatchObject({ CanPay: false, HasFullPayment: false })
})
