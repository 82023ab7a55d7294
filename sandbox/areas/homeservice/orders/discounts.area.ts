/*
 * Answers what a checkout or a quotation asks about codes, coupons and points. A typed code is
 * tried as a discount or referral rule first, which only computes an amount; a code without a rule
 * is redeemed on the spot and changes the member's account. The coupon and point routes come in
 * pairs: one reads the service from the request, the other takes it from the member's own order,
 * and both forms rely on `couponsFor` and `spendable`. Only the response field names differ
 * between them. The seed and the code list give testers something to try.
 */
import type { CodeValue, TicketRow } from '../../../../src/backend/endpoints/discounts.ts'
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { bookCoins, coinsOf } from '../../../world/enterpriseCoins.ts'
import { addCoupon, addPoints, couponKinds, pointsOf } from '../../../world/memberLedger.ts'
import { findOwnOrder } from '../../../world/orders.ts'
import { findService, type SampleService } from '../../../world/services.ts'
import { inDays } from '../../../world/time.ts'
import { dateText, type World } from '../../../world/world.ts'
import { amountOff, coinsOfCode, findCode, findRule, redeemedIn, sampleCodes } from './discountCodes.ts'
import { couponsFor, spendable } from './pricing.ts'

/** Puts what a gift or enterprise code gives into the member's account. */
export function redeem(world: World, member: string | undefined, code: string): CodeValue {
  // Refusing a guest first means nothing is booked or recorded without a member, and it narrows
  // `member` to a string for the calls below.
  if (!member) throw new Refusal(400031, '請先登入會員')
  const { coins, points, coupons } = findCode(code)
  const redeemed = redeemedIn(world)
  // An enterprise code works once for everybody, a gift code once per member. `coinsOfCode` is
  // evaluated before `bookCoins` runs, so a code that somebody has already redeemed throws before
  // any coins are booked.
  if (coins) bookCoins(world, member, coinsOfCode(world, code), '企業點數序號')
  else if (redeemed.some((each) => each.code === code && each.member === member))
    throw new Refusal(411005, '您已經領取過這個優惠')
  // The entry must come after both checks, because `coinsOfCode` would otherwise find it and
  // refuse the very redemption that wrote it.
  redeemed.push({ code, member })
  if (coins) return { EnterpriseCoin: { EnterpriseCoinAmount: coins } }

  // Points and coupons don't exclude each other: BOTH adds 50 points and one coupon, while MOBBO
  // adds 150 points and leaves `Tickets` undefined.
  if (points) addPoints(world, member, points, '禮物碼')
  const Tickets = coupons?.map((kind) => ({
    Id: kind.id,
    Name: kind.name,
    Description: kind.description,
    ValidDueTo: dateText(addCoupon(world, member, kind).expires),
  }))
  return { GiftDiscount: { Bonus: points ? { BonusAmount: points } : undefined, Tickets } }
}

/**
 * Looking up a gift or enterprise code already redeems it, so asking twice with the same gift code
 * gets refusal 411005 the second time. A discount code changes nothing here: HOME85 on 1,234 gives
 * floor(1,234 × 15 / 100) = 185, and below its minimum of 500 it gives 0 but still returns the
 * rule.
 */
function lookUpCode({ world, device, text, number }: Request, service: SampleService): CodeValue {
  const rule = findRule(world, device.member, service, text('Code'))
  if (!rule) return redeem(world, device.member, text('Code'))
  const discount = {
    DiscountAmount: amountOff(rule, number('NowOrderAmount')),
    DiscountRule: {
      DiscountAmount: rule.amount ?? 0,
      DiscountPercent: rule.percent ?? 0,
      MinimumConsumptionAmount: rule.minimum,
    },
  }
  return rule.isReferral ? { RecommendDiscount: discount } : { NormalDiscount: discount }
}

/**
 * `Id` is shared by all coupons of a kind, and `TicketInstanceId` tells single coupons apart.
 * Coupons with equal discounts keep the order of `couponsFor`, since the sort is stable.
 */
const listCoupons = ({ world, device, number }: Request) =>
  couponsFor(world, device.member, findService(number('ServiceId')), number('OrderAmount'))
    .map(({ id, kind, expires }): TicketRow => ({
      Id: kind.id,
      TicketInstanceId: id,
      Name: kind.name,
      Desc: kind.description,
      OrderDiscount: kind.discount,
      ValidDue: dateText(expires),
    }))
    .toSorted((a, b) => b.OrderDiscount - a.OrderDiscount) // the app chooses the first

/**
 * The two `Personal` fields are the member's whole balances; the two `Result` fields are what
 * `spendable` allows for this service and amount. A guest is passed on as the empty member id.
 */
function usablePoints({ world, device: { member = '' }, number }: Request) {
  if (number('order_amount') < 0) throw new Refusal(400000, '訂單金額不可小於 0')
  const { coins, points } = spendable(world, { member }, findService(number('service_id')), number('order_amount'))
  return {
    PersonalBonus: { BonusSum: pointsOf(world, member) },
    PersonalEnterpriseCoin: { Amount: coinsOf(world, member) },
    BonusResult: { BonusAmount: points },
    EnterpriseCoinResult: { CoinAmount: coins },
  }
}

/** A quotation takes the discounts of its order's service. The quotation's own id isn't checked. */
const quotedService = ({ world, device }: Request, orderId: number) =>
  findService(findOwnOrder(world, device, orderId).serviceId)

/**
 * Carries the same coupon data as `listCoupons`, under this route's field names and without
 * sorting.
 */
function quotationCoupons(request: Request) {
  const { world, device, number } = request
  const coupons = couponsFor(world, device.member, quotedService(request, number('OrderId')), number('OrderAmount'))
  return {
    Tickets: coupons.map(({ id, kind, expires }) => ({
      TicketId: kind.id,
      TicketInstanceId: id,
      Name: kind.name,
      Description: kind.description,
      Discount: kind.discount,
      ValidDueAt: dateText(expires),
    })),
  }
}

function quotationPoints(request: Request) {
  const { world, device, number } = request
  const { member = '' } = device
  const { coins, points } = spendable(
    world,
    { member },
    quotedService(request, number('OrderId')),
    number('OrderAmount'),
  )
  return {
    CustomerBonusAmount: pointsOf(world, member),
    CustomerEnterpriseCoinAmount: coinsOf(world, member),
    CanUseBonusAmount: points,
    CanUseEnterpriseAmount: coins,
  }
}

const scheme = 'DeviceToken'
/**
 * `as const` keeps each value the literal 'number' rather than widening it to string, as both
 * quotation routes pass it on as their `query`.
 */
const quotedAmount = { OrderId: 'number', QuotationId: 'number', OrderAmount: 'number' } as const

export default {
  title: '到府服務：折扣碼、優惠券與 Mobbo幣',
  routes: {
    ecommerce: [
      {
        method: 'POST',
        path: '/CodeDiscount/GetIntegrateDiscountCode',
        scheme,
        body: { Code: 'text', ServiceId: 'id', NowOrderAmount: 'number' },
        answer: (request) => lookUpCode(request, findService(request.number('ServiceId'))),
      },
      {
        method: 'POST',
        path: '/CodeDiscount/Guest/GetEnterpriseCoinDiscountCode',
        body: { Code: 'text' },
        // Only reads the value and records nothing, so the code can still be redeemed afterwards.
        // It needs no `scheme`, because no member is involved.
        answer: ({ world, text }) => ({ VirtualAmount: coinsOfCode(world, text('Code')) }),
      },
      {
        method: 'POST',
        path: '/Ticket/TicketAvailableForService',
        scheme,
        body: { ServiceId: 'id', OrderAmount: 'number' },
        answer: listCoupons,
      },
      {
        method: 'GET',
        path: '/v2/Order/GetOrderMaxBonus',
        scheme,
        query: { service_id: 'number', order_amount: 'number' },
        answer: usablePoints,
      },
      {
        method: 'POST',
        path: '/CodeDiscount/{orderId}/Quotation/{quotationId}/GetIntegrateDiscountCode',
        scheme,
        body: { Code: 'text', NowOrderAmount: 'number' },
        // The body has no service id here; the order in the path decides the service.
        answer: (request) => lookUpCode(request, quotedService(request, request.number('orderId'))),
      },
      {
        method: 'GET',
        path: '/v2/Order/{OrderId}/Quotation/{QuotationId}/CanUseTickets',
        scheme,
        query: quotedAmount,
        answer: quotationCoupons,
      },
      {
        method: 'GET',
        path: '/v2/Order/{OrderId}/Quotation/{QuotationId}/CanUseBonus',
        scheme,
        query: quotedAmount,
        answer: quotationPoints,
      },
    ],
  },
  seed(world) {
    const { anyLarge, cleaning, anySmall } = couponKinds
    // The position in the array sets the time passed to `addCoupon`: now for `anyLarge`, 9 days
    // ago for `cleaning` and 18 days ago for `anySmall`.
    for (const [age, kind] of [anyLarge, cleaning, anySmall].entries())
      addCoupon(world, 'jiahao', kind, inDays(-9 * age))
  },
  // Sample codes come straight from the map, so a new entry there is listed without a change here.
  // The referral codes are those of the first two people.
  codes: ({ people }) => [
    ...Array.from(sampleCodes, ([code, { about }]) => ({ code, about: `結帳的${about}` })),
    ...people.slice(0, 2).map(({ name, referralCode }) => ({
      code: referralCode,
      about: `結帳的推薦碼：${name}的，本人不能用；居家清潔、冷氣清洗與毛巾滿 1,000 折 150`,
    })),
    { code: '許家豪', about: '結帳時有三張優惠券與企業點數；林怡君有 Mobbo幣（水果箱不能用）；張志豪都沒有' },
  ],
} satisfies Area
