/*
 * Drives the whole ordering flow through confirmCheckoutData, with a fake back end below it and
 * mocked dialogs, toasts and screens above it. open builds a checkout that can be ordered without
 * questions, and a test changes the host's answers, the service or the draft to bring about one
 * situation. The checks then compare the requests that went out with what the buyer was told. The
 * store, the local storage and the mocks are shared between tests, so the setup clears calls and
 * storage and signs a member in again each time.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, assert, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { formatAtOffset } from '@/base/dates'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import type { Promotion, Service } from '@/backend/records/services'
import { storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { deviceAlert, deviceConfirm, showChoices } from '@/device/dialogs/dialogs'
import { showToast } from '@/device/dialogs/toast'
import { rememberOffer } from '@/navigation/flows/pushedOffers'
import { isAlarmOpen } from '@/shell/router/frontView'
import { loginScreenOpen, serviceScreenClose, serviceScreenOpen } from '@/shell/router/screens'
import { aCategory, anItem, aProduct, aSku } from '../../parts/itemFixtures'
import { cartPieces, promotionDiscounts } from '../../parts/money'
import type { OrderData } from '../../parts/orderDraft'
import { useServiceStore } from '../../serviceStore'
import { createCheckout } from '../checkoutState'
import { paymentObstacle } from '../validation'
import { createdSheet } from './createdSheet'
import { useOrdering } from './useOrdering'

vi.mock('@/shell/page/usePageEvents', () => ({ usePageEvents: () => ({ isInFront: { value: true } }) }))
vi.mock('@/base/analytics')
vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/dialogs/spinner')
// Given a factory because the toast has to return a promise, which a plain automatic mock
// wouldn't.
vi.mock('@/device/dialogs/toast', () => ({ showToast: vi.fn(() => Promise.resolve()) }))
vi.mock('@/device/deviceInfo', () => ({ getDeviceInfo: () => Promise.resolve({}) }))
vi.mock('@/shell/router/screens')
vi.mock('framework7-vue', () => {
  const router = { currentRoute: { name: 'index', params: {} } }
  return { f7: { views: { get: () => ({ router }) } } }
})
// Listening does nothing and returns an empty function for ending it. No match result arrives by
// itself, so the tests of the search put one into the service store.
vi.mock('@/backend/live/realtimeDatabase', () => ({ orderMatchRef: () => ({ listen: () => () => {} }) }))

const store = useAppStore()
/**
 * The number here is expected as tel in the order, while phone comes from the signed-in member.
 * Two different numbers show that they aren't mixed up.
 */
const address = { Name: '小明', Phone: '0223456789', PostNumber: '106', City: '臺北市', Area: '大安區', Address: '1號' }
const recipient = { name: '阿姨', phone: '0922', post_id: '700', city: '臺南市', area: '中西區', address: '2號' }
const cash = {
  PaymentTypeId: 4,
  PaymentTypeName: '現金',
  PaymentTimingName: 'None',
  MinimumOrderAmountOfEnablePaymentType: 0,
}
/**
 * The tests of the search replace supplier_id with 49, which makes the order go to matching. With
 * 12 the sheet follows directly.
 */
const orders = { order_id: 7, order_sn: 'S7', supplier_id: 12, ServiceTypeId: 158 }
let scope = effectScope()

/**
 * Writes both the device record and the membership with ten minutes to run, then lets the store
 * read them. A test that moves the clock further than that has to call this again.
 */
function signIn() {
  updateDeviceRecord({ code: 'device-code', time: new Date(Date.now() + 600_000).toISOString() })
  const token = { AccessToken: 'token', clientCreateDate: Date.now(), clientExpireDate: Date.now() + 600_000 }
  storeMembership({
    ...token,
    accessTokenCheckVersion: '1',
    loginType: 3,
    personalInfo: { Phone: '0912345678', Name: '小明' },
  })
  store.setPersonalInfo()
  store.setLoginStatus()
}

beforeEach(() => {
  // This forgets the recorded calls but keeps implementations. A test that gives a mock a lasting
  // implementation has to reset it itself.
  vi.clearAllMocks()
  localStorage.clear()
  scope = effectScope()
  signIn()
})
afterEach(() => {
  // Stopping the scope ends the watchers of the checkout, so a page from one test can't react to
  // store changes in the next. Real timers come back even if the test failed halfway.
  scope.stop()
  vi.useRealTimers()
})

type Answers = Parameters<typeof fakeBackEnd>[0]

/**
 * `answers` replaces or adds answers of the host, `fields` changes the service and `draft` changes
 * the order. By default the host returns the address and the items that the checkout already has,
 * so no question about a new address or a new price comes up. The default order is two pieces at
 * 100, which makes 200.
 */
function open(answers: Answers = {}, fields: object = {}, draft: Partial<OrderData> = {}) {
  const order: OrderData = {
    serviceId: 8,
    optionData: { category: [aCategory({ price_option: [anItem({ num: 2 })] })] },
    selectDate: '2999/03/06',
    selectDateTime_start: { showHour: [], showMinute: [], selectHour: '09', selectMinute: '30' },
    ...draft,
  }
  const backEnd = fakeBackEnd({
    SetOrder: () => success({ orders }),
    GetAddress: () => success({ ServiceAccountAddressReply: [address] }),
    HealthyCheck: () => success(null),
    GetGroupDetailByHasPromotionTag: () => success({ service_detail: [{ category: order.optionData?.category }] }),
    // This refusal doesn't keep an order from being sent. The tests that want the promotions to be
    // unavailable answer with 500000 instead.
    PromotionDataByServiceId: () => refused(400002),
    GetRegionFarSend: () => success({}),
    ...answers,
  })
  const service = {
    service_id: 8,
    service_title: '清洗',
    type_id: 158,
    order_mode_id: 1,
    serviceTimeType: { id: 3 },
    serviceAddressMode: { id: 1 },
    serviceMultipContact: { id: 2 },
    InvoiceSetting: { InvoiceResponsibilityId: 1 },
    PaymentTypeWithPaymentTiming: [cash],
    ...fields,
  } as Service
  store.setServiceDataIntroData(service)
  // The checkout and the ordering are created inside the scope, which then owns their watchers and
  // computed values.
  const page = scope.run(() => {
    const checkout = createCheckout(service, order)
    checkout.selectAddress({ ...address, Id: 1, IsDefault: 1 })
    checkout.orderTempData.paymentSelect = 4
    checkout.isReady = true
    const bodies = (path: string) => backEnd.to(path).map(({ body }) => JSON.parse(body) as Record<string, unknown>)
    return { checkout, bodies, ...backEnd, ...useOrdering(checkout, () => Promise.resolve(!paymentObstacle(checkout))) }
  })
  // run returns undefined for a scope that has been stopped. The assertion rules that out, also
  // for the type.
  assert(page)
  return page
}

/** A checkout that is paid by card. `answers` can be changed while it is open. */
function openWithCard() {
  // Each request looks its answer up in this object when it arrives, so assigning to answers.Cards
  // changes what the next request gets. A path that has been removed falls back to its first
  // answer.
  const answers: Record<string, ReturnType<Answers[string]>> = {
    Cards: success({ cards: [{ guid: 'visa' }] }),
    GetAddress: success({ ServiceAccountAddressReply: [address] }),
  }
  const byCard = { ...cash, PaymentTypeId: 1, PaymentTypeName: '信用卡' }
  const page = open(
    Object.fromEntries(Object.entries(answers).map(([path, first]) => [path, () => answers[path] ?? first])),
    { PaymentTypeWithPaymentTiming: [byCard] },
  )
  page.checkout.orderTempData.paymentSelect = 1
  return { ...page, answers }
}

const toasts = () => vi.mocked(showToast).mock.calls.map(([message]) => message)
const alerts = () => vi.mocked(deviceAlert).mock.calls.map(([{ message }]) => message)

it('sends one order for any number of taps, and counts a pushed offer once', async () => {
  rememberOffer('push-1', '8')
  const { confirmCheckoutData, bodies, afterOrder } = open()
  // Two taps at the same time test the lock during sending, and the third, after the order exists,
  // tests that the page stays closed for another one.
  await Promise.all([confirmCheckoutData(), confirmCheckoutData()])
  await confirmCheckoutData()
  expect(bodies('SetOrder')).toMatchObject([
    {
      phone: '0912345678',
      tel: '0223456789',
      reservation_datetime: '2999-03-06 00:00:00',
      order_reservation: { start_time: '2999-03-06 09:30:00' },
      details: [{ price_id: 1, price_count: 2 }],
      PaymentSetting: { OrderPaymentOptions: [{ PaymentTiming: 'None', CustomerChooseThisPaymentType: true }] },
    },
  ])
  expect(afterOrder.orderCreatePopup?.button).toBe('查看訂單')
  // A second checkout for the same service orders again. The event must still have been logged
  // once, since the first order used the offer up.
  await open().confirmCheckoutData()
  expect(vi.mocked($firebaseLogEvent).mock.calls.filter(([name]) => name === 'push_success')).toEqual([
    ['push_success', 'push-1'],
  ])
})

it('leads to the order when no way of paying was offered', async () => {
  const { confirmCheckoutData, to, afterOrder } = open({}, { PaymentTypeWithPaymentTiming: null })
  await confirmCheckoutData()
  expect([afterOrder.orderCreatePopup?.button, to('PaySend')]).toEqual(['查看訂單', []])
})

it('leads to the order, and calls no payment failed, when the service is charged after its completion', async () => {
  // A timing other than 'None' makes createOrder count the order as paid online, so one payment
  // request goes out. Its empty answer means there is nothing to pay now, and it must show neither
  // a failed payment nor a button for paying.
  const later = { ...cash, PaymentTimingName: 'AfterServiceCompleted' }
  const answers = { PaySend: () => success(null) }
  const { confirmCheckoutData, to, afterOrder } = open(answers, { PaymentTypeWithPaymentTiming: [later] })
  await confirmCheckoutData()
  expect([afterOrder.orderCreatePopup?.button, afterOrder.resultPopup]).toEqual(['查看訂單', null])
  expect([to('PaySend').length, vi.mocked(deviceConfirm).mock.calls]).toEqual([1, []])
})

it.each([
  { ServiceProcessMode: { Mode: 'Laundry' } },
  { ServiceProcessMode: { Mode: 'KTJLogistic' } },
  { IsProductMode: true },
])("doesn't ask to pay for a free order: %j", (fields) => {
  // The same service is shown with a total of 0 and of 5. Only the second text may mention 付款.
  const sheet = (amount: number) =>
    createdSheet(fields as Service, { amount, isPaidOnline: amount > 0, matching: 'none' })
  expect([sheet(0).text, sheet(5).text]).toEqual([expect.not.stringContaining('付款'), expect.stringContaining('付款')])
})

it('sends the lines of a T-Cat order with its recipient, and nothing without one', async () => {
  const tCat = { ServiceProcessMode: { Mode: 'TCatLogistic' } }
  // Without a recipient, tCatOrderRequest throws before a request is made. The error has no code,
  // so the buyer sees the general message.
  const lonely = open({}, tCat)
  await lonely.confirmCheckoutData()
  expect([lonely.to('/v2/Order/'), alerts()]).toEqual([[], [expect.stringContaining('預約未成立')]])

  const { confirmCheckoutData, bodies } = open({ SetTCatSendOrder: () => success({ orders }) }, tCat, {
    order_contacts: [recipient],
    packageType: { Code: 'T1', Description: '', IsValid: true },
    farAddData: { OutlyingIsland: false, FarSend: true, SendDays: 3 },
  })
  await confirmCheckoutData()
  const [body = {}] = bodies('SetTCatSendOrder')
  // The lines and the contact have moved into OrderContactOrderDetails, and the other two fields
  // were set to undefined. None of the four names may be left at the top level of the body.
  expect(['details', 'qaList', 'order_contacts', 'promotion_id_list'].filter((field) => field in body)).toEqual([])
  expect(body).toMatchObject({
    OrderSend: { MultiContact: false },
    OrderContactOrderDetails: [
      {
        OrderContact: { name: '阿姨', address: '臺南市中西區2號' },
        OrderContactSend: { FarSend: true, SendDays: 3, ItemCode: 'T1' },
        OrderDetails: [{ price_count: 2 }],
      },
    ],
  })
})

it.each([
  [401003, '無效的手機條碼', {}],
  [500004, '預約未成立', {}],
  [404009, '無效優惠券', { TicketInstanceId: null }],
  [404011, 'Mobbo幣不足', { BonusUsed: null }],
  [501002, '預約未成立', { platform_consultation_id: undefined }],
])('explains the refusal %i, also with HTTP 200, and takes the repaired order', async (code, text, changed) => {
  // The first order is refused and the next one succeeds, because shift empties the list. The
  // status 200 makes sure that a refusal is recognised by its code alone.
  const answers = [refused(code, 200)]
  const SetOrder = () => answers.shift() ?? success({ orders })
  const { checkout, confirmCheckoutData, bodies } = open({ SetOrder }, {}, { platformConsultationId: 5 })
  const { ticket, bonus } = checkout.discounts.serviceCouponData
  // Sets a coupon and 50 points directly, without loading them, so that the first body has each
  // field that a refusal may remove.
  ticket.state = 31
  Object.assign(bonus, { state: 'used', point: { CanUseBonusAmount: 50, CanUseEnterpriseAmount: 0 } })
  await confirmCheckoutData()
  expect([alerts(), checkout.canClick]).toEqual([[expect.stringContaining(text)], true])
  await confirmCheckoutData()
  const [first, second] = bodies('SetOrder')
  expect(first).toMatchObject({ TicketInstanceId: 31, BonusUsed: 50, platform_consultation_id: 5 })
  // The second body may differ from the first only in the field that the refusal was about.
  // toEqual treats an undefined field like a missing one, which fits the consultation id that JSON
  // has dropped.
  expect(second).toEqual({ ...first, ...changed })
})

/** The member has so many points, and the order can be paid with them. */
const pointsFor =
  (left: () => number): Answers[string] =>
  ({ url }) => {
    // Caps the points at the amount in the request: 1000 points for an order of 180 give 180, and
    // 50 points give 50.
    const BonusAmount = Math.min(left(), Number(/order_amount=(\d+)/.exec(url)?.[1]))
    return success({
      PersonalBonus: { BonusSum: left() },
      PersonalEnterpriseCoin: { Amount: 0 },
      BonusResult: { BonusAmount },
      EnterpriseCoinResult: { CoinAmount: 0 },
    })
  }

it('offers the points again that are left after a refusal', async () => {
  let left = 50
  const { checkout, confirmCheckoutData } = open({
    GetOrderMaxBonus: pointsFor(() => left),
    // The balance falls to 20 at the moment of the refusal, as if the points had been spent
    // elsewhere. The checkout has to ask for the balance again, offer 20 and leave them switched
    // off.
    SetOrder: () => ((left = 20), refused(404011, 200)),
  })
  await checkout.discounts.start()
  checkout.discounts.switchPoints(true)
  await confirmCheckoutData()
  await checkout.discounts.settled()
  const { state, point } = checkout.discounts.serviceCouponData.bonus
  expect([state, point.CanUseBonusAmount]).toEqual(['notuse', 20])
})

it.each([
  ['a code', 404030, 'TENTH'],
  ['a coupon', 404009, ''],
])('pays with as many points as are left when the order was refused for %s', async (_, refusal, code) => {
  // The order costs 200, and the code or the coupon takes off 20. The first attempt therefore uses
  // 180 points. Once the refused discount is gone, the second has to use 200, and the total stays
  // 0.
  const answers = [refused(refusal, 200)]
  const { checkout, confirmCheckoutData, bodies } = open({
    SetOrder: () => answers.shift() ?? success({ orders }),
    GetOrderMaxBonus: pointsFor(() => 1000),
    GetIntegrateDiscountCode: () => success({ NormalDiscount: { DiscountAmount: 20, DiscountRule: {} } }),
    TicketAvailableForService: () => success([{ Id: 1, TicketInstanceId: 31, Name: '', OrderDiscount: 20 }]),
  })
  await checkout.discounts.start(code)
  // The coupon would take off another 20, so the case with a code removes it to have a single
  // discount at work.
  if (code) checkout.discounts.removeCoupon()
  await checkout.discounts.settled()
  checkout.discounts.switchPoints(true)
  // All but the coupon
  vi.mocked(deviceConfirm).mockImplementation(({ cancel }) => Promise.resolve(cancel === '暫時不用' ? 2 : 1))
  await confirmCheckoutData()
  // After a refused code the buyer is asked whether to order without it, and agreeing sends the
  // order within the same tap. A refused coupon ends the attempt with a message, so a second tap
  // is needed.
  if (!code) await confirmCheckoutData()
  // The implementation set above would otherwise answer the dialogs of later tests, because
  // clearing mocks keeps it.
  vi.mocked(deviceConfirm).mockReset()
  expect(bodies('SetOrder')).toMatchObject([{ BonusUsed: 180 }, { BonusUsed: 200 }])
  expect(checkout.discountPrice).toBe(0)
})

it.each([500030, 404012, 500200])('closes the screen after %i when nothing can be repaired', async (code) => {
  const { confirmCheckoutData, to } = open({
    SetOrder: () => refused(code, 500),
    // Promotions load normally until the order has been sent and fail from then on. The first
    // check passes, and the repair after the refusal can't refresh the cart. 500030 closes the
    // screen without trying a repair.
    PromotionDataByServiceId: () => refused(to('SetOrder').length ? 500000 : 400002),
  })
  await confirmCheckoutData()
  expect(serviceScreenClose).toHaveBeenCalledOnce()
})

it.each([
  [null, true],
  [{ Mode: 'TCatLogistic' }, false],
])('counts a promotion that has begun since the service was loaded: %j', async (ServiceProcessMode, has_promotion) => {
  const fields = { has_promotion: false, ServiceProcessMode }
  const PromotionDataList = [{ PromotionId: 3, DetailList: [] }]
  // Both order endpoints refuse, since the mode of the service decides which one is called. The
  // repair may turn has_promotion on for the ordinary service, but not for the T-Cat one, whose
  // request has no promotions.
  const answers = {
    SetOrder: () => refused(404012, 200),
    SetTCatSendOrder: () => refused(404012, 200),
    GetGroupDetailByHasPromotionTag: () =>
      success({ service_detail: [{ category: [aCategory({ price_option: [anItem()] })] }] }),
    PromotionDataByServiceId: () => success({ PromotionDataList }),
  }
  const { checkout, confirmCheckoutData } = open(answers, fields, { order_contacts: [recipient] })
  await confirmCheckoutData()
  expect([alerts()[0], checkout.introData.has_promotion]).toEqual([
    expect.stringContaining('優惠已到期'),
    has_promotion,
  ])
})

describe('after a product has changed right before the order', () => {
  // Version equals the price, so the version in a request tells which state of the product was
  // ordered.
  const plain = (price: number, num = 0) =>
    anItem({
      price,
      num,
      ProductInfo: { ProductId: 1, Version: price, VariantCount: 0, Variants: [], Skus: [aSku([], price)] },
    })
  const offer = (...price_option: object[]) =>
    success({ service_detail: [{ category: [aCategory({ price_option: price_option as never })] }] })

  function openWith(item: ReturnType<typeof anItem>, now: ReturnType<typeof offer>) {
    const answers = [refused(500200, 200)]
    const optionData = { category: [aCategory({ price_option: [item] })] }
    const SetOrder = () => answers.shift() ?? success({ orders })
    // The list still has its refusal until the order is sent. Up to then the host shows the item
    // as it was chosen, and afterwards as it is now, so the change falls between the last check
    // and the order.
    const GetGroupDetailByHasPromotionTag = () => (answers.length ? offer(item) : now)
    return open({ SetOrder, GetGroupDetailByHasPromotionTag }, {}, { optionData })
  }

  it('shows the price at which it is ordered then', async () => {
    const { checkout, confirmCheckoutData, bodies } = openWith(plain(500, 2), offer(plain(650)))
    // Two pieces at 500 make 1000. After the refusal the cart is refreshed to 650 each, keeps its
    // count and shows 1300 before the second order goes out.
    expect(checkout.priceTotal).toBe(1000)
    await confirmCheckoutData()
    expect(checkout.priceTotal).toBe(1300)
    await confirmCheckoutData()
    expect(bodies('SetOrder')[1]).toMatchObject({ details: [{ price_count: 2, ProductInfo: { Version: 650 } }] })
  })

  it.each([
    ['item', plain(500, 2), offer(anItem({ price_id: 2 }))],
    ['product', aProduct([aSku([11, 21], 300, 2)]), offer(anItem({ price_id: 2 }))],
    ['variant', aProduct([aSku([11, 21], 300, 2)]), offer(aProduct([aSku([11, 22], 300)]))],
  ])('leads back to the options if the chosen %s is gone', async (_, item, now) => {
    const { checkout, confirmCheckoutData, to } = openWith(item, now)
    await confirmCheckoutData()
    expect([checkout.priceTotal, alerts().at(-1)]).toEqual([0, expect.stringContaining('請重新選擇')])
    expect(serviceScreenOpen).toHaveBeenCalledExactlyOnceWith('serviceOption')
    // The cart is empty now, so another tap must not send anything. The single request is the one
    // that was refused.
    await confirmCheckoutData()
    expect(to('SetOrder')).toHaveLength(1)
  })
})

describe('what the buyer saw at the tap', () => {
  const promotion = (DiscountAmount: number) => ({ PromotionId: 3, DetailList: [{ Quantity: 1, DiscountAmount }] })
  const pickUp = (Price: number) => ({ PriceId: 9, PriceName: '到府收件', Price })

  /** Two pieces at 500 with 100 off each, and a pick-up for 60. */
  function openPromoted(now: { price?: number; off?: number; fee?: number }, answers: Answers = {}, fields = {}) {
    // `now` is what the host says at the tap, while the cart was built with the old values. The
    // buyer saw 2 × (500 - 100) + 60 = 860.
    const { price = 500, off = 100, fee = 60 } = now
    const item = (cost: number, num = 0) => anItem({ price: cost, num, promotion_list: [3] })
    const category = [aCategory({ price_option: [item(500, 2)] })]
    const selectedPromotionData = promotionDiscounts([promotion(100) as Promotion], cartPieces(category))
    const page = open(
      {
        GetGroupDetailByHasPromotionTag: () =>
          success({ service_detail: [{ category: [aCategory({ price_option: [item(price)] })] }] }),
        PromotionDataByServiceId: () => success({ PromotionDataList: [promotion(off)] }),
        ContactPickupFee: () => success(pickUp(fee)),
        ...answers,
      },
      { has_promotion: true, IsNeedCheckContactPickUpFee: true, ...fields },
      { optionData: { category, selectedPromotionData } },
    )
    // The fee of 60 is already known and accepted, so a different answer at the tap is a change
    // and not a first price.
    page.checkout.pickupFee = pickUp(60)
    page.checkout.orderTempData.contactPickupChecked = true
    return page
  }

  // The new totals are 2 × (520 - 100) + 60 = 900, 2 × (500 - 50) + 60 = 960 and 2 × (500 - 100) +
  // 100 = 900.
  it.each([
    ['a dearer item', { price: 520 }, '$900'],
    ['a promotion that takes off less', { off: 50 }, '$960'],
    ['a higher fee', { fee: 100 }, '$900'],
  ])('is ordered only after a question with both totals: %s', async (_, now, total) => {
    const { confirmCheckoutData, to } = openPromoted(now)
    await confirmCheckoutData()
    const question = vi.mocked(deviceConfirm).mock.lastCall?.[0].message
    expect([question, to('SetOrder')]).toEqual([expect.stringContaining(`原本 $860\n現在 ${total}`), []])
    vi.mocked(deviceConfirm).mockClear()
    // The checkout has taken over the new values, so the second tap finds no difference and orders
    // without a question.
    await confirmCheckoutData()
    expect([vi.mocked(deviceConfirm).mock.calls, to('SetOrder').length]).toEqual([[], 1])
  })

  it('includes the points, also when they cover the whole total before and after', async () => {
    // The 5000 points cover the old 860 as well as the new 2 × (700 - 100) + 60 = 1260. What is
    // left to pay is 0 both times, so a comparison of that amount alone would miss that more
    // points are being spent.
    const { checkout, confirmCheckoutData, to } = openPromoted(
      { price: 700 },
      { GetOrderMaxBonus: pointsFor(() => 5000) },
    )
    await checkout.discounts.start()
    checkout.discounts.switchPoints(true)
    expect(checkout.discountPrice).toBe(0)
    await confirmCheckoutData()
    const question = vi.mocked(deviceConfirm).mock.lastCall?.[0].message
    expect([question, to('SetOrder')]).toEqual([expect.stringContaining('Mobbo幣\n原本 $860\n現在 $1,260'), []])
  })

  it('is asked about only after the reason for a refused code has been read', async () => {
    // The code is accepted when the checkout opens and refused when it is checked again at the
    // tap.
    let isRefused = false
    const { checkout, confirmCheckoutData } = openPromoted(
      {},
      {
        GetIntegrateDiscountCode: () =>
          isRefused ? refused(404030, 200) : success({ NormalDiscount: { DiscountAmount: 20, DiscountRule: {} } }),
      },
    )
    await checkout.discounts.start('TENTH')
    isRefused = true
    let close = () => {}
    // Keeps the alert open until close is called. The flush below gives a question that came too
    // early the chance to appear, and the test would then fail.
    vi.mocked(deviceAlert).mockReturnValueOnce(new Promise((resolve) => (close = resolve)))
    const ordering = confirmCheckoutData()
    await vi.waitFor(() => expect(alerts()).toEqual([expect.stringContaining('無法使用')]))
    await flushPromises()
    expect(deviceConfirm).not.toHaveBeenCalled()
    close()
    await ordering
    expect(vi.mocked(deviceConfirm).mock.lastCall?.[0].message).toContain('折扣碼\n原本 $20\n現在 -')
  })

  it('includes the fee of a service that is quoted later', async () => {
    // Without a promotion the pieces cost 2 × 500, so the fee moves the total from 1060 to 1080.
    const quoted = { NegotiateModeId: 2, has_promotion: false }
    const { confirmCheckoutData, to } = openPromoted({ fee: 80 }, {}, quoted)
    await confirmCheckoutData()
    const question = vi.mocked(deviceConfirm).mock.lastCall?.[0].message
    expect([question, to('SetOrder')]).toEqual([expect.stringContaining('原本 $1,060\n現在 $1,080'), []])
  })

  it("isn't ordered when the new price rules out the chosen way of paying", async () => {
    // The option needs at least 800. The old total of 860 reached that, but the new one is 2 ×
    // (400 - 100) + 60 = 660. The buyer accepts the price, and the order still has to stop.
    const transfer = { ...cash, MinimumOrderAmountOfEnablePaymentType: 800 }
    const { confirmCheckoutData, to } = openPromoted({ price: 400 }, {}, { PaymentTypeWithPaymentTiming: [transfer] })
    vi.mocked(deviceConfirm).mockResolvedValueOnce(1)
    await confirmCheckoutData()
    expect([vi.mocked(deviceConfirm).mock.calls.length, to('SetOrder')]).toEqual([1, []])
  })

  it.each(['GetGroupDetailByHasPromotionTag', 'PromotionDataByServiceId', 'ContactPickupFee'])(
    "isn't ordered while the host doesn't answer %s, however often, and a guest keeps the form",
    async (path) => {
      localStorage.removeItem('Membership')
      store.setLoginStatus()
      store.guestPurchase.createGuestAccountData = { Phone: '0987654321', Code: '1', VerificationCode: 'proof' }
      const { confirmCheckoutData, to } = openPromoted({}, { [path]: () => refused(500000, 200) })
      // Three taps are as many as the refused orders after which a guest's order is given up. A
      // check that failed before sending isn't such a refusal, so the screen stays open and each
      // tap gets its own toast.
      for (let tap = 0; tap < 3; tap++) await confirmCheckoutData()
      expect([to('SetOrder'), toasts()]).toEqual([[], Array(3).fill(expect.stringContaining('訂單尚未送出'))])
      expect([vi.mocked(deviceConfirm).mock.calls, vi.mocked(serviceScreenClose).mock.calls]).toEqual([[], []])
    },
  )

  it("includes the carrier's surcharge for a remote area", async () => {
    const surcharge = (price: number) => aCategory({ price_option: [anItem({ price_id: 2, price, num: 1 })] })
    // Two pieces at 100 and the surcharge of 150 make 350. The host now asks 180 for the area,
    // which makes 380.
    const category = [aCategory({ price_option: [anItem({ num: 2 })] }), { ...surcharge(150), isFarAddOption: true }]
    const answers = {
      GetRegionFarSend: () => success({ FarSendOption: { service_detail: [{ category: [surcharge(180)] }] } }),
    }
    const tCat = { ServiceProcessMode: { Mode: 'TCatLogistic' } }
    const { confirmCheckoutData } = open(answers, tCat, { optionData: { category }, order_contacts: [recipient] })
    await confirmCheckoutData()
    expect(vi.mocked(deviceConfirm).mock.lastCall?.[0].message).toContain('原本 $350\n現在 $380')
  })
})

// The numbers are the button that was pressed, then how often the address is saved and the order
// sent. Declining to save still orders, but a failed saving or the back key stops the order, since
// the buyer hasn't got what was asked for or hasn't answered.
it.each([
  ['is declined', 2, success(null), 0, 1, ''],
  ['works', 1, success(null), 1, 1, '加入常用成功'],
  ['is refused', 1, refused(400000, 200), 1, 0, '訂單尚未送出'],
  ['is dismissed with the back key', 0, success(null), 0, 0, ''],
])('orders only after an answer about a new address: saving %s', async (_, button, saving, saves, sent, toast) => {
  vi.mocked(deviceConfirm).mockResolvedValueOnce(button)
  // The host knows no address, and the changed name below differs from the selected one, so the
  // question about saving comes up.
  const answers = { GetAddress: () => success(null), RegisterAddress: () => saving }
  const { checkout, confirmCheckoutData, to } = open(answers)
  checkout.userInput.receiverName = '阿姨'
  await confirmCheckoutData()
  expect([to('RegisterAddress').length, to('SetOrder').length]).toEqual([saves, sent])
  expect(toasts()).toEqual(toast ? [expect.stringContaining(toast)] : [])
})

// Button 1 opens the coupons and holds the order back, 2 orders without a coupon, and 0, the back
// key, does neither.
it.each([
  ['to use it', 1, true, 0],
  ['not to use it', 2, false, 1],
  ['the back key', 0, false, 0],
])('offers an unused coupon, and gets the answer %s', async (_, button, opensCoupons, sent) => {
  vi.mocked(deviceConfirm).mockResolvedValueOnce(button)
  const { checkout, confirmCheckoutData, to } = open({
    TicketAvailableForService: () => success([{ Id: 1, OrderDiscount: 50 }]),
  })
  await confirmCheckoutData()
  expect([checkout.discounts.state.serviceCouponPopupSwitch, to('SetOrder').length]).toEqual([opensCoupons, sent])
})

it.each(['Cards', 'GetAddress'])('says that nothing was ordered when loading %s fails', async (path) => {
  const { checkout, confirmCheckoutData, to, answers } = openWithCard()
  // Waits for the first loading of the cards, so that the failure set next hits the check at the
  // tap and not the opening of the page.
  await vi.waitFor(() => expect(checkout.creditCardSelector.selectedCard).not.toBeNull())
  answers[path] = refused(500000, 200)
  checkout.userInput.receiverName = '阿姨'
  await confirmCheckoutData()
  expect([to('SetOrder'), toasts()]).toEqual([[], [expect.stringContaining('訂單尚未送出')]])
})

it('asks the host everything at once before it asks the buyer, who hears of one obstacle', async () => {
  let loadCards = () => {}
  const { checkout, confirmCheckoutData, to, answers } = openWithCard()
  await vi.waitFor(() => expect(checkout.creditCardSelector.selectedCard).not.toBeNull())
  checkout.userInput.receiverName = '阿姨'
  // Holds the answer about the cards back. If the other requests waited for it, the expectation
  // below, that addresses and coupons have been asked for, could never come true.
  answers.Cards = new Promise((resolve) => (loadCards = () => resolve(success({ cards: [] }))))
  answers.GetAddress = refused(500000, 200)
  const ordering = confirmCheckoutData()
  await vi.waitFor(() => expect([to('GetAddress').length, to('TicketAvailable').length]).toEqual([1, 1]))
  loadCards()
  await ordering
  // Two things are wrong here, the address that can't be loaded and the card that is gone. The
  // buyer hears of the card alone, and no toast about the address is added.
  expect([to('SetOrder'), toasts(), alerts()]).toEqual([[], [], [expect.stringContaining('信用卡不存在')]])
})

it('orders nothing for a time that has passed while the page was open', async () => {
  const { confirmCheckoutData, to } = open({}, {}, { selectDate: '2020/03/06' })
  await confirmCheckoutData()
  expect([to('SetOrder'), alerts()]).toEqual([[], [expect.stringContaining('已過')]])
})

it.each([
  ['a weekday', 10, ''],
  ['nothing', 9, formatAtOffset(Date.now(), 'YYYY/MM/DD')],
])('orders for the day on which it is sent if %s was booked', async (_, id, selectDate) => {
  const { checkout, confirmCheckoutData, bodies } = open({}, { serviceTimeType: { id } }, { selectDate })
  expect(checkout.composition.order_reservation).toBeUndefined()
  const tomorrow = Date.now() + 86_400_000
  // Moves the clock on by one day after the page was opened. Only Date is faked, so promises and
  // timers go on as usual.
  vi.useFakeTimers({ now: tomorrow, toFake: ['Date'] })
  // The session was good for ten minutes and would have expired on the new day.
  signIn()
  await confirmCheckoutData()
  const booked = { reservation: 0, reservation_datetime: formatAtOffset(tomorrow, 'YYYY-MM-DD 00:00:00') }
  expect([bodies('SetOrder'), alerts()]).toEqual([[expect.objectContaining(booked)], []])
})

it('keeps the saved cards when a reload fails', async () => {
  const { checkout, cards, answers } = openWithCard()
  await vi.waitFor(() => expect(checkout.creditCardSelector.selectedCard).not.toBeNull())
  answers.Cards = refused(500000, 200)
  // A failed reload resolves to null and doesn't reject. The list from the first loading stays,
  // and hasFailed tells that it may be out of date.
  expect(await cards.initData()).toBeNull()
  expect(checkout.creditCardSelector).toMatchObject({ cardList: [{ guid: 'visa' }], hasFailed: true })
})

it('does not use a default card that loads after the tap', async () => {
  const { checkout, confirmCheckoutData } = openWithCard()
  // The tap comes before the cards have arrived. A card is selected by the end, but the logged
  // name is 信用卡 and not 綁定信用卡, which shows that the order was sent without it.
  await confirmCheckoutData()
  expect(checkout.creditCardSelector.selectedCard).not.toBeNull()
  expect($firebaseLogEvent).toHaveBeenCalledWith('訂單流程', '成立訂單_信用卡_8_清洗')
})

// A request that throws and an answer that isn't from the back end are alike in that nobody knows
// what the host has done. Neither may end in an alert that says the order failed.
it.each([
  [
    'a lost connection',
    () => {
      throw new TypeError('Failed to fetch')
    },
  ],
  ["a gateway's timeout", () => ({ status: 504, body: '<html>' })],
])('warns after %s that the order may exist', async (_, SetOrder) => {
  await open({ SetOrder }).confirmCheckoutData()
  expect([alerts(), vi.mocked(deviceConfirm).mock.lastCall?.[0].title]).toEqual([[], '無法確認是否成功'])
})

it('asks before it sends another order after a lost one', async () => {
  const answers = [{ status: 504, body: '<html>' }]
  const { confirmCheckoutData, to } = open({ SetOrder: () => answers.shift() ?? success({ orders }) })
  await confirmCheckoutData()
  // This tap gets the question about the lost attempt, and without the choice to send anyway the
  // count of orders stays at one. The third tap makes that choice.
  await confirmCheckoutData()
  expect(vi.mocked(showChoices).mock.lastCall?.[0].title).toBe('上一次可能已經成功')
  expect(to('SetOrder')).toHaveLength(1)
  vi.mocked(showChoices).mockResolvedValueOnce('仍要送出')
  await confirmCheckoutData()
  expect(to('SetOrder')).toHaveLength(2)
})

it('knows at once that an order exists, although an alarm keeps it from being shown', async () => {
  // The alarm opens while the order is being answered, so the order exists before its sheet can be
  // shown.
  const SetOrder = () => ((isAlarmOpen.value = true), success({ orders }))
  const { confirmCheckoutData, afterOrder, to } = open({ SetOrder })
  const ordered = confirmCheckoutData()
  await vi.waitFor(() => expect(to('SetOrder')).toHaveLength(1))
  await flushPromises()
  const toldAfterRestart = async () => {
    // A reset and a new import give the module no memory of this run, as after a restart of the
    // app. What it then reports must come from the stored note.
    vi.resetModules()
    const told = await (await import('@/backend/cache/sent')).interruptedRequests()
    return told.map(({ notice }) => notice.text)
  }
  expect(await toldAfterRestart()).toEqual([expect.stringContaining('「清洗」已成立')])
  expect(afterOrder.orderCreatePopup).toBeNull()
  isAlarmOpen.value = false
  await ordered
  expect(afterOrder.orderCreatePopup?.button).toBe('查看訂單')
  // Once the sheet has been shown, the note is gone, and the next start doesn't tell of the order
  // a second time.
  expect(await toldAfterRestart()).toEqual([])
})

it('neither orders nor says anything once the checkout has been left', async () => {
  const early = open()
  const run = early.confirmCheckoutData()
  // The checkout is left while the first checks are still running, so the order must stop before
  // it is sent.
  store.clearServiceDataAllData()
  await run
  expect(early.to('SetOrder')).toEqual([])
  // Here the checkout is left while the order is under way. The refusal 500030 would normally show
  // an alert and close the screen, which by now could be a different one.
  const SetOrder = () => (store.clearServiceDataAllData(), refused(500030, 500))
  await open({ SetOrder }).confirmCheckoutData()
  expect([alerts(), vi.mocked(serviceScreenClose).mock.calls]).toEqual([[], []])
})

it.each([
  ['exists', () => success({ orders }), '您的訂單已成立！'],
  ['may exist', () => ({ status: 504, body: '<html>' }), '無法確認是否成功'],
])('tells somebody whom a push has led away that the order %s', async (_, answer, title) => {
  vi.mocked(deviceConfirm).mockClear()
  // Leaving happens together with the answer, so the sheet of the page can't be used. A dialog has
  // to tell of the order instead, because the buyer would otherwise not learn of it.
  const { confirmCheckoutData, afterOrder } = open({ SetOrder: () => (store.clearServiceDataAllData(), answer()) })
  await confirmCheckoutData()
  expect([vi.mocked(deviceConfirm).mock.lastCall?.[0].title, afterOrder.orderCreatePopup]).toEqual([title, null])
})

describe('a guest', () => {
  beforeEach(() => {
    // The common setup has signed a member in. Removing the record and reading the status again
    // makes a guest, and the proof of the phone number allows the order.
    localStorage.removeItem('Membership')
    store.setLoginStatus()
    store.guestPurchase.createGuestAccountData = { Phone: '0987654321', Code: '1', VerificationCode: 'proof' }
  })

  it('can try again from the message, and gives up after the third failure', async () => {
    const { confirmCheckoutData, bodies } = open({ SetOrderByGuestForApp: () => refused(404009, 404) })
    // Two answers to try again lead to three orders from a single tap. The third refusal no longer
    // offers a choice: the last question shows the count 2, the proof is cleared and the screen
    // closes.
    vi.mocked(deviceConfirm).mockResolvedValueOnce(1).mockResolvedValueOnce(1)
    await confirmCheckoutData()
    expect(bodies('ByGuest')).toHaveLength(3)
    expect(vi.mocked(deviceConfirm).mock.lastCall?.[0].message).toContain('(2)')
    expect(alerts().join('|')).toMatch(/^.*系統目前繁忙中/)
    expect(bodies('ByGuest')[0]?.CreateGuestAccount).toMatchObject({ VerificationCode: 'proof', Birthday: '' })
    expect(store.guestPurchase.createGuestAccountData).toBeNull()
    expect(serviceScreenClose).toHaveBeenCalledOnce()
  })

  // These refusals concern the invoice, the discount code and the points. They aren't counted as
  // failures, so three of them leave the screen open. 404031 asks a question and shows no alert,
  // hence the empty text.
  it.each([
    [401003, '無效的手機條碼'],
    [404031, ''],
    [404011, 'Mobbo幣不足'],
  ])('can correct what %i refuses, as often as it takes', async (code, text) => {
    const { confirmCheckoutData } = open({ SetOrderByGuestForApp: () => refused(code, 200) })
    for (let tap = 0; tap < 3; tap++) await confirmCheckoutData()
    expect(alerts()).toEqual(text ? Array(3).fill(expect.stringContaining(text)) : [])
    expect(serviceScreenClose).not.toHaveBeenCalled()
  })

  it('is told which coin code somebody else has used up, and can order without it', async () => {
    const category = [aCategory({ price_option: [anItem({ num: 2 })] })]
    // Holds the bodies of requests for codes that are spent. The host refuses a code once its body
    // has been added, so the entry below must match the sent JSON exactly.
    const used = new Set<unknown>()
    const { confirmCheckoutData, checkout, bodies } = open(
      {
        SetOrderByGuestForApp: () => refused(409003, 400),
        GetEnterpriseCoinDiscountCode: ({ body }) =>
          used.has(body) ? refused(409003, 400) : success({ VirtualAmount: 30 }),
      },
      { DiscountCodeSetting: { IsCanUseEnterpriseCoin: true } },
      { optionData: { category } },
    )
    for (const input of ['STAFF00001', 'STAFF00002']) {
      checkout.discounts.state.discountCode.input = input
      await checkout.discounts.confirmCode()
    }
    const total = checkout.discountPrice
    used.add(JSON.stringify({ Code: 'STAFF00001' }))
    for (let tap = 0; tap < 3; tap++) await confirmCheckoutData()
    expect(alerts()[0]).toContain('STAFF00001 已經無法使用')
    // Losing one of the two codes of 30 raises the total by 30. The second order carries the other
    // code alone, and repeated refusals without a spent code don't close the screen before the
    // third failure.
    expect(checkout.discountPrice).toBe(total + 30)
    const codes = bodies('ByGuest').map(
      (body) => (body.GuestDiscountInfo as { EnterpriseCodes: string[] }).EnterpriseCodes,
    )
    expect(codes.slice(0, 2)).toEqual([['STAFF00001', 'STAFF00002'], ['STAFF00002']])
    expect(serviceScreenClose).not.toHaveBeenCalled()
  })

  it('is asked to sign in and look after a lost answer', async () => {
    // Agreeing to check leads to the login screen and clears the guest's proof, because the order
    // may have created an account for that number.
    vi.mocked(deviceConfirm).mockResolvedValueOnce(1)
    const lose = () => {
      throw new TypeError('Failed to fetch')
    }
    await open({ SetOrderByGuestForApp: lose }).confirmCheckoutData()
    expect([alerts(), vi.mocked(deviceConfirm).mock.lastCall?.[0].title]).toEqual([[], '無法確認是否成功'])
    expect([store.guestPurchase.createGuestAccountData, vi.mocked(loginScreenOpen).mock.calls.length]).toEqual([
      null,
      1,
    ])
  })

  it.each([
    ['may exist, if it is refused after a lost answer, also on a new visit', null, '訂單可能已經成立'],
    ['failed, if the phone number was verified again', 'new proof', '(1)'],
  ])('hears that the order %s', async (_, VerificationCode, text) => {
    const endpoint = 'SetOrderByGuestForApp'
    // The first visit sends the proof and loses the answer, which marks this very object as used.
    await open({ [endpoint]: () => ({ status: 504, body: '<html>' }) }).confirmCheckoutData()
    // A new object counts as a new proof, although the phone number is the same. With null the old
    // object stays, and its mark outlasts the first page.
    if (VerificationCode)
      store.guestPurchase.createGuestAccountData = { Phone: '0987654321', Code: '2', VerificationCode }
    const { confirmCheckoutData, bodies } = open({ [endpoint]: () => refused(400000, 400) })
    // The second visit is first asked about the lost attempt. Sending anyway is needed to reach
    // the refusal that the test is about.
    vi.mocked(showChoices).mockResolvedValueOnce('仍要送出')
    vi.mocked(deviceConfirm).mockClear()
    await confirmCheckoutData()
    expect(bodies('ByGuest')).toHaveLength(1)
    expect(vi.mocked(deviceConfirm).mock.lastCall?.[0].message).toContain(text)
  })

  it('has ordered even if the sign-in fails', async () => {
    const { confirmCheckoutData, checkout, afterOrder } = open({
      // Without tokens the sign-in fails, but the order in the same answer is valid. The page must
      // show success and keep the button blocked, or the guest could order twice.
      SetOrderByGuestForApp: () => success({ OrderCreation: { orders }, LoginAppInfo: null }),
    })
    await confirmCheckoutData()
    expect([checkout.canClick, afterOrder.orderCreatePopup?.title, alerts()]).toEqual([false, '您的訂單已成立！', []])
  })
})

// The columns are the match status and type, the response times of the service, and the expected
// title and text. 86 400 seconds become one working day, and without times the text is empty. The
// status 3 has no sheet of its own and gives the one for a created order.
it.each([
  [2, 2, [], '服務人員有點忙碌', ''],
  [6, null, [{ Type: 'SlowestResponse', Seconds: 86_400 }], '暫無適合的人員', '我們將於 1 個工作天內與您電話聯繫'],
  [6, null, null, '暫無適合的人員', ''],
  [3, null, null, '您的訂單已成立', '點擊前往訂單詳情查看。'],
])('shows the match status %i after two seconds of searching', async (matchStatus, matchType, times, title, text) => {
  const { confirmCheckoutData, afterOrder } = open(
    { SetOrder: () => success({ orders: { ...orders, supplier_id: 49 } }), OrderSendJobMatch: () => success(null) },
    { ProcessTimes: times },
  )
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  /** Should the app end, the next start tells of the order. */
  const isNoted = () => Object.keys(localStorage).some((name) => name.startsWith('sentRequest-'))
  void confirmCheckoutData()
  await vi.waitFor(() => expect(afterOrder.searchPopupOpen).toBe(true))
  // The result arrives as soon as the search is shown, yet the search stays visible for two
  // seconds. After 1900 ms there is no sheet, and the next 100 ms bring it and remove the note for
  // a restart.
  useServiceStore().setFirebaseMatchResult({ matchStatus, matchType })
  await vi.advanceTimersByTimeAsync(1900)
  expect([afterOrder.orderCreatePopup, isNoted()]).toEqual([null, true])
  await vi.advanceTimersByTimeAsync(100)
  expect([afterOrder.searchPopupOpen, isNoted()]).toEqual([false, false])
  expect(afterOrder.orderCreatePopup).toMatchObject({ title: expect.stringContaining(title), text })
  scope.stop()
  // Leaving the page clears the result from the shared store, so the next order can't take it for
  // its own.
  expect(useServiceStore().firebaseMatchResult.matchStatus).toBeNull()
})

it('leads to the order if nobody says within a minute how the search has ended', async () => {
  const { confirmCheckoutData, afterOrder } = open({
    SetOrder: () => success({ orders: { ...orders, supplier_id: 49 } }),
    OrderSendJobMatch: () => success(null),
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  void confirmCheckoutData()
  await vi.waitFor(() => expect(afterOrder.searchPopupOpen).toBe(true))
  // No result is ever set. After 59 seconds the search still goes on, and the sixtieth ends it
  // with the ordinary sheet for the order.
  await vi.advanceTimersByTimeAsync(59_000)
  expect(afterOrder.orderCreatePopup).toBeNull()
  await vi.advanceTimersByTimeAsync(1000)
  expect([afterOrder.searchPopupOpen, afterOrder.orderCreatePopup?.title]).toEqual([false, '您的訂單已成立！'])
})

describe('a consultation', () => {
  const isOpen = '此服務尚有未結束諮詢單'

  it.each([
    ['an open one', () => refused(400000, 400), [isOpen], 1],
    ['an outage', () => refused(500001, 500), [expect.stringContaining('訂單尚未送出')], 0],
  ])('is told from %s: before it is ordered, and after a sign-in', async (_, answer, said, questions) => {
    // This alert never closes, so the test can look at the state before the page would be left.
    vi.mocked(deviceAlert).mockReturnValueOnce(new Promise(() => {})) // closing it would leave the page
    const page = open({ 'CanMakeAnAppointment/8': answer }, { order_mode_id: 3 })
    await page.confirmCheckoutData()
    expect([page.to('SetOrder'), toasts()]).toEqual([[], said])
    // The check after a sign-in shows an alert for an open consultation but stays silent about an
    // outage, as nothing has been ordered at that point.
    await page.checkCanOrderConsultationService()
    expect(alerts()).toHaveLength(questions)
  })

  it('of the platform is looked for before the app says that a failing host has not taken it', async () => {
    const known = { CanSetNewPlatformConsultation: false, ChatRoomId: 'room', PlatformConsultationId: 3 }
    // The host takes the consultation and then answers with an error. A second look finds it, so
    // the buyer must read that it was received and not that it failed.
    let isTaken = false
    const { confirmCheckoutData } = open(
      {
        GetUserServicePlatformConsultation: () => success(isTaken ? known : { CanSetNewPlatformConsultation: true }),
        SetPlatformConsultation() {
          isTaken = true
          return refused(500_000, 500)
        },
      },
      {},
      { isPlatformConsultation: true },
    )
    void confirmCheckoutData() // waits for the chat room to open
    await vi.waitFor(() => expect(alerts()).toEqual([expect.stringContaining('已收到')]))
  })

  it('of the platform that is refused because one is open leads there, also if the first look failed', async () => {
    const known = { CanSetNewPlatformConsultation: false, ChatRoomId: 'room', PlatformConsultationId: 3 }
    // The first look fails and doesn't stop the attempt. The refusal that follows causes another
    // look, which now finds the open consultation, and the buyer is offered its chat room without
    // an error message.
    const answers = [refused(500_001, 500)]
    const { confirmCheckoutData } = open(
      {
        GetUserServicePlatformConsultation: () => answers.shift() ?? success(known),
        SetPlatformConsultation: () => refused(400_000, 400),
      },
      {},
      { isPlatformConsultation: true },
    )
    vi.mocked(deviceConfirm).mockClear()
    await confirmCheckoutData()
    expect(vi.mocked(deviceConfirm).mock.lastCall?.[0].message).toContain('是否前往聊天室')
    expect(alerts()).toEqual([])
  })
})
