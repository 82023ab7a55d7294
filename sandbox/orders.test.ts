/*
 * Runs the app's checkout against an in-process sandbox and compares what the app shows with the
 * order that the server stored. `checkOut` builds a cart from catalogue data and `send` submits
 * it, returning the server's own record. One test compares prices over many generated carts; the
 * others cover spending, refusals, quotations and guests. They share `state` and `scope`, which
 * are made anew before each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { sum } from '../src/base/data.ts'
import { accountPersonalInfo } from '../src/backend/endpoints/account.ts'
import { orderSetOrder, orderSetOrderByGuestForApp, orderSetTCatSendOrder } from '../src/backend/endpoints/orders.ts'
import * as catalogue from '../src/backend/endpoints/services.ts'
import { orderSendJobOrderMatchResult } from '../src/backend/endpoints/vendors.ts'
import { dataOf, errorCode } from '../src/backend/http.ts'
import type { OrderRequest } from '../src/backend/records/orderRequest.ts'
import { useAppStore } from '../src/backend/store/appStore.ts'
import { createCheckout, type Checkout } from '../src/homeservice/checkout/checkoutState.ts'
import { loadHouseholds, loadPickupFee } from '../src/homeservice/checkout/formLoads.ts'
import * as bodies from '../src/homeservice/checkout/ordering/orderBodies.ts'
import {
  orderDiscountCalls,
  quotationDiscountCalls,
  type DiscountCalls,
} from '../src/homeservice/discounts/discountCalls.ts'
import { cartPieces, promotionDiscounts } from '../src/homeservice/parts/money.ts'
import { emptySelection, pricedItems, variantProduct } from '../src/homeservice/parts/selection.ts'
import { $confirm } from '../src/shell/dialogs/dialogs.ts'
import { offerChangesIn } from './areas/homeservice/offers.ts'
import { connectSandbox, signInAs } from './inProcess.ts'
import type { State } from './state.ts'
import { bookCoins, coinsOf } from './world/enterpriseCoins.ts'
import { contactFee, pickupFees } from './world/fees.ts'
import { addCoupon, addPoints, couponKinds, pointsOf } from './world/memberLedger.ts'
import { findOrder, markPaid, ordersIn, type Order } from './world/orders.ts'
import { isGuest } from './world/people.ts'
import { findService } from './world/services.ts'
import { inDays } from './world/time.ts'
import { dateText, findByPhone } from './world/world.ts'

// The app's checkout places orders on the sandbox's order server. Each prices them with its own code.

vi.mock('../src/shell/dialogs/dialogs.ts')
vi.mock('../src/ui/topTip.ts')

let state: State
let scope: EffectScope

// A new state undoes what the previous test spent or changed. The confirmation dialog is mocked
// and always agrees, since a plain automatic mock would return undefined.
beforeEach(() => {
  state = connectSandbox()
  scope = effectScope()
  vi.mocked($confirm).mockResolvedValue(true)
})
// Stopping the scope ends the effects that the checkouts created in it.
afterEach(() => scope.stop())

const recipient = {
  name: '林志遠',
  phone: '0922135790',
  post_id: '880',
  city: '澎湖縣',
  area: '馬公市',
  address: '中正路',
}
const address = {
  Name: '林怡君',
  Phone: '0912345678',
  PostNumber: '220',
  City: '新北市',
  Area: '板橋區',
  Address: '文化路',
}

/** A checkout whose items have the quantities that `count` gives, and at least one piece. */
async function checkOut(service_id: number, count = () => 2) {
  // The steps below depend on their order: options first, then quantities, then promotions, and
  // last the checkout with its address, households, fees and discounts.
  const service = dataOf(await catalogue.mainGetMainDetail({ service_id }))
  const category = emptySelection(dataOf(await catalogue.mainGetGroupDetailByHasPromotionTag({ id: service_id })))
  const ServiceProcessMode = service.ServiceProcessMode?.Mode ?? ''
  // These two kinds of delivery have surcharge options, which are fetched for one fixed postal
  // code and join the cart like other items.
  if (['KTJLogistic', 'TCatLogistic'].includes(ServiceProcessMode)) {
    const question = { ServiceId: service_id, PostalCode: '951', PriceOptionIds: [], ServiceProcessMode }
    const { OutlyingIslandOption, FarSendOption } = dataOf(await catalogue.mainGetRegionFarSend(question))
    category.push(...emptySelection(OutlyingIslandOption), ...emptySelection(FarSendOption))
  }
  for (const [index, item] of pricedItems(category).entries()) {
    // An item without variants stands as its own single SKU, so one loop serves both cases.
    const skus = variantProduct(item)?.Skus ?? [item]
    // The first SKU of the first item gets at least 1, so a `count` that returns 0 still gives a
    // cart of one piece.
    for (const [place, sku] of skus.entries()) sku.num = Math.max(count(), index + place ? 0 : 1)
    // An item's quantity is the sum of its SKUs: 2 and 3 make 5. Without variants it is its own
    // number again.
    item.num = skus.reduce((sum, { num = 0 }) => sum + num, 0)
  }
  const promotions = dataOf(await catalogue.promotionGetPromotionDataByServiceId({ service_id })).PromotionDataList
  // Promotions are worked out from the pieces in the cart, so this has to follow the loop that
  // sets the quantities.
  const optionData = { category, selectedPromotionData: promotionDiscounts(promotions, cartPieces(category)) }
  const checkout = scope.run(() =>
    createCheckout(service, { serviceId: service_id, optionData, order_contacts: [recipient] }),
  )
  // `run` gives undefined when the scope is no longer active.
  if (!checkout) throw new Error('The scope has ended')
  checkout.selectAddress({ ...address, Id: 1, IsDefault: 1 })
  // Both loads are awaited before the discounts start, because the fees are part of the total that
  // the discounts follow.
  await Promise.all([loadHouseholds(checkout), loadPickupFee(checkout)])
  await checkout.discounts.start()
  return checkout
}

function enterCode({ discounts }: Checkout, code: string) {
  discounts.state.discountCode.input = code
  return discounts.confirmCode()
}

async function send(checkout: Checkout, change: Partial<OrderRequest> = {}) {
  // Discounts are recalculated asynchronously; without this wait the request could carry amounts
  // from before the last change.
  await checkout.discounts.settled()
  // `change` is spread last, so a test can override a field that the app would have filled in.
  const request = { ...bodies.buildOrderRequest(checkout), ...change }
  const isTCat = checkout.carrier === 'TCatLogistic'
  // TCat orders have their own endpoint and body, converted from the same request after the
  // overrides.
  const answer = await (isTCat ? orderSetTCatSendOrder(bodies.tCatOrderRequest(request)) : orderSetOrder(request))
  // Reading the order from the world gives the server's figures instead of those the app sent. A
  // refusal rejects before this, which lets tests catch the error code.
  return findOrder(state.world, dataOf(answer).orders.order_id)
}

/** The server prices the fee lines that it is sent; this tells from its own records which of them are due. */
function feesDue(serviceId: number, choices: Checkout['orderTempData']) {
  // Without a chosen household `home` is undefined, and then just the buyer's own request can make
  // a pickup fee due.
  const { processMode, pickupFee } = findService(serviceId)
  const home = state.world.households.find(({ id }) => id === choices.selectTabletId)
  // The courier is met when the buyer asks for it or the household requires it.
  const isMet = (isAsked: boolean) => isAsked || home?.mustMeetCourier
  // A service with a pickup fee is decided here alone; its contact fee isn't considered.
  if (pickupFee) return isMet(choices.contactPickupChecked) ? pickupFees[pickupFee].Price : 0
  // The contact fee needs three things at once. A KTJLogistic order to a home without
  // `hasContactFee` costs 0 extra, even when the buyer ticks the box.
  return processMode === 'KTJLogistic' && home?.hasContactFee && isMet(choices.contactService) ? contactFee.Price : 0
}

/** Park and Miller's generator, so that every run has the same carts. */
function randomChooser(seed: number) {
  // The seed stays between 1 and the modulus minus 1, so the quotient is below 1 and the index
  // stays in range. From 20,260,101 the next seed is 870,275,986, a quotient of about 0.405, so a
  // first choice between true and false gives true. The products stay below 2^53 and are therefore
  // exact.
  return <T>(...choices: T[]) =>
    choices[Math.floor(((seed = (seed * 48_271) % 2_147_483_647) / 2_147_483_647) * choices.length)] as T
}

it('the app shows the amount that the server charges, for 400 generated carts', { timeout: 120_000 }, async () => {
  const oneOf = randomChooser(20_260_101)
  const { world } = state
  const orders: Order[] = []
  signInAs(state, 'yijun')
  await accountPersonalInfo()

  for (let cart = 0; cart < 400; cart++) {
    // Coupons, points, coins and orders are reset for each cart, so that what an earlier cart
    // spent can't influence this one.
    world.coupons = []
    for (const kind of Object.values(couponKinds)) if (oneOf(true, false)) addCoupon(world, 'yijun', kind)
    world.memberPoints = []
    addPoints(world, 'yijun', oneOf(0, 37, 480, 9000), '')
    // Coins are booked as a difference: with 4000 held and 255 wanted, the entry is -3745.
    bookCoins(world, 'yijun', oneOf(0, 0, 255, 4000) - coinsOf(world, 'yijun'), '')
    // Emptied in place, because `ordersIn` hands out the list itself. The orders collected for the
    // final check are kept in `orders`.
    ordersIn(world).length = 0

    // Repeated ids raise the odds: 201 fills two of the fourteen places.
    const serviceId = oneOf(101, 102, 201, 201, 202, 301, 302, 303, 501, 501, 502, 601, 601, 602)
    const checkout = await checkOut(serviceId, () => oneOf(0, 0, 1, 1, 2, 3))
    const { discounts, orderTempData } = checkout
    const households = checkout.communityInfo?.filter(({ able }) => able) ?? []
    if (households.length) checkout.selectCommunity(oneOf(...households))
    // Choosing a household can change the fees, so the discounts are awaited before a code is
    // tried.
    await discounts.settled()

    const code = oneOf('', '', 'HI100', 'HOME85', 'HOME85', 'BIG800', 'FREE', 'ZH1102D')
    if (code) await enterCode(checkout, code)
    // Points are switched on in about two of three carts where the state allows it.
    if (discounts.serviceCouponData.bonus.state === 'notuse') discounts.switchPoints(oneOf(true, true, false))
    // The fees are switched last, so that the discounts have to follow a changed total.
    orderTempData.contactService = oneOf(true, false)
    orderTempData.contactPickupChecked = oneOf(true, false)
    await discounts.settled()

    // Read before sending, since the order spends the points.
    const ownedPoints = pointsOf(world, 'yijun')
    const usesPoints = discounts.serviceCouponData.bonus.state === 'used'
    const order = await send(checkout)
    // The left side is what the app would show, the right side what the server stored. Fees are
    // checked against `feesDue`, as the server charges the lines it is sent and would repeat the
    // app's mistake. The app shows points and coins as one amount, so the server's two are added.
    expect(
      {
        fees: sum(checkout.fees.map(({ Price }) => Price)),
        priceTotal: checkout.priceTotal,
        promotions: checkout.selectedPromotion,
        code: discounts.amounts.codeDiscountAmount,
        coupon: discounts.amounts.ticketAmount,
        points: discounts.amounts.bonusAmount,
        toPay: checkout.discountPrice,
      },
      `cart ${cart}, service ${serviceId}`,
    ).toEqual({
      fees: feesDue(serviceId, orderTempData),
      priceTotal: order.subtotal - order.promotionDiscount,
      promotions: order.promotionDiscount,
      code: order.code?.amount ?? 0,
      coupon: order.coupon?.amount ?? 0,
      points: order.bonusUsed + order.coinsUsed,
      toPay: order.cost,
    })
    // The server accepts fewer points than it offered, so a stale maximum would go unnoticed.
    if (usesPoints && order.cost > 0 && serviceId !== 602) expect(order.bonusUsed, `cart ${cart}`).toBe(ownedPoints)
    orders.push(order)
  }

  // Matches part of a line's name. The two fee names stay apart, because the pickup fee's name has
  // characters in the middle of the contact fee's.
  const hasLine = (text: string) => (order: Order) => order.lines.some(({ name }) => name.includes(text))
  const features: Record<string, (order: Order) => unknown> = {
    promotion: (order) => order.promotionDiscount,
    variants: hasLine('浴巾'),
    surcharge: hasLine('離島加價'),
    contactFee: hasLine('電聯服務費'),
    pickupFee: hasLine('電聯收件服務費'),
    coins: (order) => order.coinsUsed,
    allThreeDiscounts: (order) => order.code && order.coupon && order.bonusUsed,
    free: (order) => order.cost === 0,
  }
  // Guards against a run that agrees only because the carts were too simple: each feature must
  // occur in at least 10 of the 400 orders. The names are compared with an empty list so that a
  // failure shows which are missing.
  const rare = Object.entries(features).filter(([, has]) => orders.filter(has).length < 10)
  expect(rare.map(([name]) => name)).toEqual([])
})

describe("a member's order", () => {
  beforeEach(() => signInAs(state, 'yijun'))

  it('spends its coupon and points once, and is paid once and in full', async () => {
    const checkout = await checkOut(101)
    // Points have to be switched on, whereas the coupon is applied without a step here.
    checkout.discounts.switchPoints(true)
    const order = await send(checkout)
    expect([order.coupon?.amount, order.bonusUsed, pointsOf(state.world, 'yijun')]).toEqual([200, 1280, 0])
    // The same checkout is sent again and still carries the spent coupon, which is refused first.
    // With the coupon removed, the next line reaches the refusal of the spent points.
    expect(await send(checkout).catch(errorCode)).toBe(404009)
    expect(await send(checkout, { TicketInstanceId: null }).catch(errorCode)).toBe(404011)

    // A payment that is 1 short must leave the order unpaid, or the full payment after it would
    // fail.
    expect(() => markPaid(order, order.cost - 1)).toThrow('不符')
    markPaid(order)
    expect(() => markPaid(order)).toThrow('已經付款')
  })

  it('is offered vendors for the day that it asks for', async () => {
    const day = dateText(inDays(12)).slice(0, 10)
    // The day lies 12 days ahead and is cut to its first ten characters, so that it can be joined
    // with a time and compared with the vendors' dates.
    const { id } = await send(await checkOut(201), { reservation_datetime: `${day} 09:00:00` })
    const { MatchResults } = dataOf(await orderSendJobOrderMatchResult({ OrderId: id }))
    // Two vendors are expected, both for the requested day.
    expect(MatchResults.map(({ ServiceTime }) => ServiceTime.Date)).toEqual([day, day])
  })

  // Each row has the case's name, the expected code, a step that runs after the checkout is built,
  // and optional changes to the request.
  it.each<[string, number, (checkout: Checkout) => unknown, Partial<OrderRequest>?]>([
    ['an ended promotion', 404012, () => offerChangesIn(state.world).endedPromotions.add(601)],
    ['a revised product', 500200, () => offerChangesIn(state.world).revisions++],
    ['a code that has just run out', 404033, (checkout) => enterCode(checkout, 'LAST1')],
    [
      'coins on a service that takes none',
      404011,
      () => bookCoins(state.world, 'yijun', 9, ''),
      { EnterPriseCoinUsed: 9 },
    ],
    ['an unknown mobile barcode', 401003, () => undefined, { carrier_id: '/INVALID' }],
  ])('is refused for %s, and spends nothing', async (_, code, prepare, change) => {
    const known = ordersIn(state.world).length
    const checkout = await checkOut(601)
    // Using points gives the refused order something to spend, so the unchanged balance below
    // means something.
    checkout.discounts.switchPoints(true)
    // The preparation comes after the checkout has loaded, so the app sends what it knew before
    // the server's data changed.
    await prepare(checkout)
    expect(await send(checkout, change).catch(errorCode)).toBe(code)
    // Checks both traces an order leaves: the number of orders and the 1280 points.
    expect([ordersIn(state.world).length, pointsOf(state.world, 'yijun')]).toEqual([known, 1280])
  })
})

it("a quotation offers the discounts of its order's service, to the order's member only", async () => {
  signInAs(state, 'yijun')
  await accountPersonalInfo()
  const checkout = await checkOut(601)
  // The order is sent without a coupon, and another is added afterwards, so that the coupon list
  // has something to offer.
  const order = await send(checkout, { TicketInstanceId: null })
  addCoupon(state.world, 'yijun', couponKinds.anySmall)
  // Asks the same three questions of either set of calls, so the answers can be compared whole.
  const lookUp = (calls: DiscountCalls) =>
    Promise.all([calls.code('HI100', 3000), calls.coupons(3000), calls.points(900)])

  const [code, coupons, points] = await lookUp(quotationDiscountCalls(order.id, 1))
  expect([code, coupons, points]).toEqual(await lookUp(orderDiscountCalls(601, checkout.introData.type_id)))
  // Two empty answers would be equal too, so this makes sure that there are coupons and that all
  // 900 points asked for can be used.
  expect([coupons.length > 0, points.CanUseBonusAmount]).toEqual([true, 900])

  // Signing in as someone else keeps the state, so the order still exists but belongs to another
  // member.
  signInAs(state, 'zhihao')
  expect(await quotationDiscountCalls(order.id, 1).points(900).catch(errorCode)).toBe(404000)
})

it("a guest's order needs the verified phone, and creates a member who keeps the unspent coins", async () => {
  signInAs(state, 'visitor')
  const Phone = '0987000111'
  // The proof is issued directly for this phone, which skips the step of entering a code from a
  // text message.
  const proof = { Phone, Code: '123456', VerificationCode: state.codes.pass('訪客訂購', Phone) }
  const checkout = await checkOut(202, () => 0)
  await enterCode(checkout, 'STAFF02000')
  // Sends the same checkout with a given proof; the rest of the guest's data stays the same, so
  // the proof alone decides the outcome.
  async function order(VerificationCode: string) {
    useAppStore().guestPurchase.createGuestAccountData = { ...proof, VerificationCode }
    checkout.userInput.buyerName = '周訪客'
    return dataOf(await orderSetOrderByGuestForApp(await bodies.guestOrderRequest(checkout)))
  }

  // The forged proof goes first, to show that a refused order creates no member for the phone. The
  // valid attempt after it then has to create one.
  expect(await order('forged').catch(errorCode)).toBe(400000)
  expect(findByPhone(state.world, Phone)).toBeUndefined()

  const { OrderCreation, LoginAppInfo } = await order(proof.VerificationCode)
  const { cost, memberId } = findOrder(state.world, OrderCreation.orders.order_id)
  // The code covers the whole price, so nothing is left to pay, and the 400 coins left over belong
  // to the new member.
  expect([cost, checkout.discountPrice, coinsOf(state.world, memberId)]).toEqual([0, 0, 400])
  // The returned token must belong to the member who owns the order, so the guest is signed in at
  // once.
  expect(state.tokens.check('member', LoginAppInfo.AccessToken)?.member).toBe(memberId)
  expect(state.world.people.filter(isGuest).at(-1)).toMatchObject({ id: memberId, name: '周訪客', phone: Phone })
})
