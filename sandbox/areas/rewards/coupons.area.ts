/*
 * Sells coupons for points, lists those a member holds and has used, and accepts codes typed
 * outside an order. An offer is a set of one or more coupon kinds; buying it spends points, lowers
 * the stock, notes the buyer and adds one coupon per kind and set to the world. What a member
 * holds is read from `world.coupons`, but the history of uses is put together from the orders and
 * a fixed list of older ones. The actions change offers and coupons in place, so the routes show
 * the effect at once.
 */
import type { TicketOffer, TicketTransaction, UnusedTicket } from '../../../src/backend/endpoints/tickets.ts'
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { memberInput } from '../../inputs.ts'
import {
  addCoupon,
  couponKinds,
  pointsOf,
  spendPoints,
  type Coupon,
  type CouponKind,
} from '../../world/memberLedger.ts'
import { cancelledStage, ordersIn } from '../../world/orders.ts'
import { services } from '../../world/services.ts'
import { boughtBy, ticketOffersIn } from '../../world/ticketOffers.ts'
import { inDays } from '../../world/time.ts'
import { dateText, type World } from '../../world/world.ts'
import { sampleCodes } from '../homeservice/orders/discountCodes.ts'
import { redeem } from '../homeservice/orders/discounts.area.ts'

const scheme = 'CommunityUserToken'

type Offer = ReturnType<typeof ticketOffersIn>[number]

/**
 * Takes a kind rather than a coupon, so that offers, which hold only kinds, can use it too.
 */
const typeOf = ({ isForMarket }: Coupon['kind']) => (isForMarket ? 'Market' : 'Service')

/**
 * The first coupon decides the type of the whole set, and an empty set counts as a service one.
 * `RemainingCount` is 0 both for a sold-out offer and for one without a stock limit, so only
 * `HasIssuanceLimit` tells them apart.
 */
const offerRecord = (offer: Offer): TicketOffer => ({
  Id: offer.id,
  Name: offer.name,
  TicketType: offer.coupons[0] ? typeOf(offer.coupons[0]) : 'Service',
  TicketCount: offer.coupons.length,
  Point: offer.points,
  GetLimit: offer.limit,
  HasIssuanceLimit: offer.stock !== undefined,
  RemainingCount: offer.stock ?? 0,
  Start: dateText(offer.start),
  Due: dateText(offer.due),
})

function findOffer(world: World, id: number) {
  const offer = ticketOffersIn(world).find((offer) => offer.id === id)
  if (!offer) throw new Refusal(404002, '找不到這個兌換項目')
  return offer
}

/**
 * The dates of the coupons are a preview: they run from now for `validMinutes`, as if the set were
 * bought at this moment. A kind valid for 1440 minutes would show a due time one day ahead.
 */
function showOffer({ world, member, number }: Request) {
  const offer = findOffer(world, number('ExchangeId'))
  return {
    Exchange: { ...offerRecord(offer), ExchangedQuantity: boughtBy(offer, member.id) },
    Tickets: offer.coupons.map((kind) => ({
      Name: kind.name,
      Description: kind.description,
      Start: dateText(Date.now()),
      Due: dateText(Date.now() + kind.validMinutes * 60_000),
    })),
  }
}

/**
 * All checks come before the first change, so a refused purchase leaves the offer as it was. The
 * order also decides which error is reported when several apply: an offer that has ended says so
 * even if it is sold out.
 */
function buyCoupons({ world, member, number }: Request) {
  const offer = findOffer(world, number('ExchangeId'))
  const sets = number('Quantity')
  // Rejects fractions, zero and negative numbers; a negative quantity would otherwise turn the
  // price negative and raise the stock.
  if (!Number.isInteger(sets) || sets < 1) throw new Refusal(400000, '數量不正確')
  if (offer.due < Date.now()) throw new Refusal(404002, '已經停止兌換')
  // A limit of 0 counts as no limit, like a missing one. With a limit of 2 and 1 already bought,
  // asking for 2 makes 3 and is refused.
  if (offer.limit && boughtBy(offer, member.id) + sets > offer.limit) throw new Refusal(400004, '已達兌換上限')
  if (offer.stock !== undefined && offer.stock < sets) throw new Refusal(400003, '數量不足')
  // Stands before the changes to stock and buyers, so that they stay untouched if spending the
  // points throws.
  spendPoints(world, member.id, offer.points * sets, '兌換優惠券', offer.name)
  // An undefined stock means unlimited and must stay undefined; subtracting would make it NaN.
  if (offer.stock !== undefined) offer.stock -= sets
  offer.buyers.push({ member: member.id, sets })
  // Repeats the list of kinds once per set and flattens it: 2 sets of 3 coupons add 6 coupons,
  // each on its own.
  for (const kind of Array.from({ length: sets }, () => offer.coupons).flat()) addCoupon(world, member.id, kind)
}

/** A code that is typed outside an order, where a discount is worth nothing. */
function redeemCode({ world, device, text }: Request) {
  const code = text('Code')
  const isReferral = world.people.some(({ referralCode }) => referralCode === code)
  // Comes before the check for unknown codes, because a referral code belongs to a person and
  // needn't be among the sample codes; it would otherwise be called invalid. Codes with a rule are
  // discounts for an order, and those without one go on to `redeem`.
  if (isReferral || sampleCodes.get(code)?.rule) throw new Refusal(400032, '折扣碼與推薦碼請在訂購中使用')
  if (!sampleCodes.has(code)) throw new Refusal(411001, '無效的代碼')
  return redeem(world, device.member, code)
}

/**
 * `TicketId` names the kind and is shared by all coupons of it, while `TicketInstanceId` names
 * this one coupon. The former is what `servicesOf` looks up.
 */
const ticketRecord = (coupon: Coupon): UnusedTicket => ({
  TicketId: coupon.kind.id,
  TicketInstanceId: coupon.id,
  TicketName: coupon.kind.name,
  TicketType: typeOf(coupon.kind),
  TicketStartDate: dateText(coupon.received),
  TicketValidDate: dateText(coupon.expires),
  SpecialExpiration: coupon.voided ? dateText(coupon.voided) : null,
  DiscountType: { Name: coupon.kind.isForMarket ? '市集折價券' : '生活服務折價券' },
  IsGift: coupon.isGift ?? false,
  Desc: coupon.kind.description,
})

/**
 * An unused coupon stays in the list for 90 days after it expires, so the member still sees it as
 * expired. A used one leaves at once.
 */
const isKept = ({ used, expires }: Coupon) => !used && expires > inDays(-90)

/** The services that accept a kind of coupon; none for one that all accept. */
function servicesOf(id: number) {
  const kind = Object.values<CouponKind>(couponKinds).find((kind) => kind.id === id)
  // Checked before the category, because this kind is answered with a fixed pair of services
  // instead of a search through the list of services.
  if (kind === couponKinds.islands)
    return [991, 992].map((ServiceId) => ({ ServiceId, TypeParent: couponKinds.islands.category ?? 0 }))
  // An unknown id and a kind without a category both end here.
  if (!kind?.category) return []
  return services
    .filter(({ id, category }) => category === kind.category && id === (kind.service ?? id))
    .map(({ id, category }) => ({ ServiceId: id, TypeParent: category }))
}

/**
 * The common form for old uses and those taken from orders, before `listUses` turns both into
 * records. The optional fields become null there.
 */
interface PastUse extends Pick<TicketTransaction, 'CloseTypeShowName' | 'ContractGroupJsonData'> {
  member: string
  name: string
  time: number
  /**
   * Left out while no end is known.
   */
  closed?: number
  /** "購物" unless it is something else, such as a coupon that was passed on. */
  purpose?: string
}

/** From before the orders that the sandbox knows. */
const pastUsesIn = defineData((): PastUse[] => [
  {
    member: 'yijun',
    name: '居家清潔 200 元折價券',
    time: inDays(-70),
    closed: inDays(-64),
    CloseTypeShowName: '完成',
    ContractGroupJsonData: { orderId: 88012, orderSn: 'OS88012' },
  },
  {
    member: 'yijun',
    name: '洗衣機清洗 150 元折價券',
    time: inDays(-88),
    closed: inDays(-85),
    CloseTypeShowName: '取消',
    ContractGroupJsonData: { orderId: 87455, orderSn: 'OS87455' },
  },
  {
    member: 'yijun',
    name: '社區叫車 50 元折價券',
    time: inDays(-33),
    closed: inDays(-33),
    CloseTypeShowName: '完成',
    ContractGroupJsonData: { PartnerSourceType: 2, PartnerOrderSn: 'TX20331' },
  },
  { member: 'yijun', name: '社區市集體驗券', time: inDays(-140) },
  { member: 'yijun', name: '到府洗衣 100 元折價券', time: inDays(-50), purpose: '轉贈' },
  { member: 'zhihao', name: '到府洗衣 100 元折價券', time: inDays(-8) }, // won in a game
])

/** A coupon that a cancelled order gave back is no longer marked as used, so the orders tell its history. */
function listUses({ world, member }: Request): TicketTransaction[] {
  // An order without a coupon yields an empty array, which `flatMap` drops.
  const ordered = ordersIn(world).flatMap(({ memberId, coupon, createdAt, history, id, sn }): PastUse[] => {
    const cancelled = history.find(({ stage }) => stage === cancelledStage)
    // Only a cancellation gives a closing date here; an order in any other stage is listed without
    // one.
    const end = cancelled ? { closed: cancelled.at, CloseTypeShowName: '取消' } : {}
    const link = { ContractGroupJsonData: { orderId: id, orderSn: sn } }
    return coupon ? [{ member: memberId, name: coupon.name, time: createdAt, ...end, ...link }] : []
  })
  // The older uses come first and the orders follow in their own order; nothing sorts them by
  // date. The filter by member applies to both.
  return [...pastUsesIn(world), ...ordered]
    .filter((use) => use.member === member.id)
    .map(({ name, time, closed, purpose = '購物', CloseTypeShowName = null, ContractGroupJsonData = null }) => ({
      TicketType: 'Service',
      TicketName: name,
      ContractTypeShowName: purpose,
      ContractCreateDate: dateText(time),
      ContractCloseDate: closed ? dateText(closed) : null,
      CloseTypeShowName,
      ContractGroupJsonData,
    }))
}

export default {
  title: '優惠券',
  routes: {
    core: [
      {
        method: 'GET',
        path: '/Ticket/BonusBuyableTicket',
        scheme,
        query: { Offset: 'number', MaxCount: 'number' },
        // The page is cut by position: an offset of 20 and a count of 10 give the offers 20 to 29,
        // and an offset past the end gives an empty list. Offers that have ended aren't filtered
        // out; `buyCoupons` refuses them.
        answer: ({ world, number }) => ({
          Exchanges: ticketOffersIn(world)
            .slice(number('Offset'), number('Offset') + number('MaxCount'))
            .map(offerRecord),
        }),
      },
      {
        method: 'GET',
        path: '/Ticket/ExchangeDetail',
        scheme,
        query: { ExchangeId: 'number' },
        answer: showOffer,
      },
      {
        method: 'POST',
        path: '/Bonus/BuyTicket',
        scheme,
        body: { ExchangeId: 'id', Quantity: 'number' },
        answer: buyCoupons,
      },
      {
        method: 'GET',
        path: '/Ticket/NotUsedTicket',
        scheme,
        answer: ({ world, member }) =>
          world.coupons.filter((coupon) => coupon.member === member.id && isKept(coupon)).map(ticketRecord),
      },
      { method: 'GET', path: '/Ticket/TicketTransactionRecord', scheme, answer: listUses },
      {
        method: 'GET',
        path: '/Ticket/GetTicketInfoWithServiceNameInfo',
        scheme,
        query: { TicketId: 'number' },
        // The answer is an array with a single object, even when no service is found and the list
        // inside is empty.
        answer: ({ number }) => [{ ListServiceNameInfo: servicesOf(number('TicketId')) }],
      },
    ],
    ecommerce: [
      {
        method: 'POST',
        path: '/CodeDiscount/GetAndExchangeIntegrateDiscountCode',
        scheme: 'DeviceToken',
        body: { Code: 'text' },
        answer: redeemCode,
      },
    ],
  },
  codes: () => [
    { code: 'COUPON、MOBBO、STAFF00300', about: '也能在「輸入代碼」領取；HI100 等折扣碼只能在結帳時使用' },
    { code: 'PAUSED、CLOSED', about: '「輸入代碼」的其他錯誤：停用的代碼、已撤回的活動' },
  ],
  actions: {
    sellOutOffer: {
      title: '別人搶先兌換，「到府洗衣 100 元折價券」只剩一份',
      run({ world }) {
        const offer = findOffer(world, 36)
        // Never raises the stock: 5 becomes 1, but an offer already at 0 stays sold out. One
        // without a stock limit would become 0.
        offer.stock = Math.min(offer.stock ?? 0, 1)
        return `現在剩下 ${offer.stock} 份。`
      },
    },
    endOffer: {
      title: '提前結束「居家清潔 200 元折價券」的兌換',
      run({ world }) {
        // From the next millisecond on, `buyCoupons` refuses this offer with 404002.
        findOffer(world, 31).due = Date.now()
        return '已經結束。'
      },
    },
    expireCoupons: {
      title: '會員的優惠券全部到期',
      inputs: { member: memberInput },
      run({ world, text }) {
        const own = world.coupons.filter(({ member, used }) => member === text('member') && !used)
        // A coupon that expired earlier keeps its date, so the 90 days for which `isKept` still
        // shows it don't start again. It is included in the reported number all the same.
        for (const coupon of own) coupon.expires = Math.min(coupon.expires, Date.now())
        return `${own.length} 張優惠券已經到期，這位會員還有 ${pointsOf(world, text('member'))} 點。`
      },
    },
  },
  samples: [
    { title: '兌換優惠券', address: '/myBonus/redeemCoupons/31', as: 'yijun' },
    { title: '兌換優惠券，一組三張，限購兩份', address: '/myBonus/redeemCoupons/32', as: 'yijun' },
    { title: '兌換優惠券，點數不足', address: '/myBonus/redeemCoupons/39', as: 'yijun' },
    {
      title: '兌換優惠券，已經停止兌換',
      address: '/myBonus/redeemCoupons/41',
      as: 'yijun',
      leavesPage: true,
    },
    { title: '我的優惠券', address: '/myTickets/', as: 'yijun' },
    { title: '我的優惠券，有一張不能在這個區域使用', address: '/myTickets/', as: 'jiahao' },
    { title: '我的優惠券，還沒有優惠券', address: '/myTickets/', as: 'shufen' },
  ],
} satisfies Area
