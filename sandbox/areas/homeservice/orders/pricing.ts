/*
 * Works out what an order costs from its lines, the sample services and the buyer's discounts.
 * Both ways in, one for a cart and one for a vendor's quotation, follow the same path: the lines
 * give a subtotal, and promotions, a code, a coupon and finally points and coins come off it in
 * that order. Each step sees only what the earlier ones left, so changing the order changes the
 * amounts and the refusals. A cart's names and prices are looked up here, while a quotation brings
 * its own. A failed check throws a Refusal, so a caller gets a complete pricing or none.
 */
import type { OrderedProduct, OrderLineRequest, OrderRequest } from '../../../../src/backend/records/orderRequest.ts'
import type { PricedItem, Product } from '../../../../src/backend/records/services.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { coinsOf, takesEnterpriseCoins } from '../../../world/enterpriseCoins.ts'
import { feeOptions } from '../../../world/fees.ts'
import { pointsOf, usableCoupons } from '../../../world/memberLedger.ts'
import type { Order, OrderLine, Pricing, PromotionTier } from '../../../world/orders.ts'
import { findService, type SampleService } from '../../../world/services.ts'
import type { World } from '../../../world/world.ts'
import { surchargesOf } from '../delivery.ts'
import { currentOptions, currentPromotions } from '../offers.ts'
import { amountOff, findRule, sampleCodes } from './discountCodes.ts'

// The server's own arithmetic. It shares no code with the app's, so that a mistake in either shows as a difference.

type Shop = Pick<Request, 'world' | 'fileUrl'>

/** A guest has no `member`, and brings coins by codes. */
interface Buyer {
  member?: string
  guestCoins?: number
}

/** Fresh fruit is sold at cost. */
const servicesWithoutPoints = [602]

/**
 * A coupon kind without a category or service fits every one, because the missing value falls back
 * to that of the service being priced. The minimum is compared with the amount passed in, which
 * for an order is what remains after promotions and the code.
 */
export const couponsFor = (world: World, member: string | undefined, service: SampleService, amount: number) =>
  usableCoupons(world, member ?? '').filter(
    ({ kind }) =>
      kind.discount > 0 &&
      amount >= kind.minimum &&
      (kind.category ?? service.category) === service.category &&
      (kind.service ?? service.id) === service.id,
  )

/** The most that may be spent on an amount: coins first, and points for the rest. */
export function spendable(world: World, { member = '', guestCoins }: Buyer, service: SampleService, amount: number) {
  // Coins given for a guest win over the ledger, even when they are 0.
  const coins = takesEnterpriseCoins(service) ? Math.min(guestCoins ?? coinsOf(world, member), amount) : 0
  // Points are capped by what the coins leave. For an amount of 500 with 300 coins and 400 points,
  // the result is 300 coins and 200 points, so the two together never exceed the amount.
  const points = servicesWithoutPoints.includes(service.id) ? 0 : Math.min(pointsOf(world, member), amount - coins)
  return { coins, points }
}

/** Refuses a SKU that is unknown, or that has changed since the buyer saw it. */
function currentSku(product: Product, sent: Partial<OrderedProduct> = {}) {
  // A line sent without product details gets an empty object, finds no SKU here and is refused
  // below.
  const sku = product.Skus.find(({ SkuId }) => SkuId === sent.Sku?.SkuId)
  // An option counts only if its variant and the option itself both match by id and version.
  // Otherwise the entry becomes undefined.
  const options = (sent.Sku?.VariantsAndOptions ?? []).map((entry) =>
    product.Variants.find(
      ({ ProductVariantId, Version }) =>
        ProductVariantId === entry.ProductVariantId && Version === entry.ProductVariantVersion,
    )?.Options.find(
      ({ ProductVariantOptionId, Version }) =>
        ProductVariantOptionId === entry.ProductVariantOptionId && Version === entry.ProductVariantOptionVersion,
    ),
  )
  // Unmatched entries drop out here, which makes the list shorter than the SKU's own and so fails
  // the length check below. With two options of which one is outdated, 1 name stands against 2 and
  // the SKU is refused.
  const names = options.flatMap((option) => option?.Name ?? [])
  const isCurrent = sent.ProductId === product.ProductId && sent.Version === product.Version
  if (!sku || !isCurrent || sku.Version !== sent.Sku?.Version || names.length !== sku.VariantsAndOptions.length)
    throw new Refusal(500200, '商品規格已異動')
  return { price: sku.Price, names }
}

/**
 * Of what the buyer sent, only the count goes into the line as it is. A product with options takes
 * its price from the SKU and shows the option names in brackets; one without options keeps the
 * item's price and name, though its versions are still checked.
 */
function itemLine(category: string, item: PricedItem, sent: OrderLineRequest): OrderLine {
  const line = { priceId: item.price_id, category, name: item.price_name, price: item.price, count: sent.price_count }
  if (!item.ProductInfo) return line
  const { price, names } = currentSku(item.ProductInfo, sent.ProductInfo)
  return names.length ? { ...line, price, name: `${item.price_name}（${names.join('、')}）` } : line
}

function priceLines(shop: Shop, service: SampleService, details: OrderLineRequest[]) {
  // Surcharges are searched like ordinary items, but only for a service that has a process mode.
  const surcharges = service.processMode ? Object.values(surchargesOf(service, shop.fileUrl)) : []
  const categories = [...currentOptions(shop, service), ...surcharges]
  return details.map((sent, index): PromotedLine => {
    // This must come before any price is used, since a negative or fractional count would distort
    // the subtotal and the pieces counted for promotions.
    if (!Number.isInteger(sent.price_count) || sent.price_count < 1) throw new Refusal(400000, '品項數量必須是正整數')
    for (const { category_name, price_option } of categories) {
      const item = price_option.find(({ price_id }) => price_id === sent.price_id)
      // Only the first promotion in the item's list is kept, so a line counts towards one
      // promotion at most.
      if (item) return { ...itemLine(category_name, item, sent), promotion: item.promotion_list[0] }
    }
    // Fees are tried last, when no category has the price id. Their lines carry no promotion and
    // so never help to reach a tier.
    const fee = feeOptions.find(({ PriceId }) => PriceId === sent.price_id)
    if (!fee) throw new Refusal(404001, `找不到品項 ${sent.price_id}`)
    // A fee is refused when its count is above 1 or when an earlier line has the same id. For the
    // same fee at positions 0 and 1, the search finds 0 for both, and 0 < 1 refuses the second.
    if (sent.price_count > 1 || details.findIndex(({ price_id }) => price_id === fee.PriceId) < index)
      throw new Refusal(400000, `${fee.PriceName}只能收一次`)
    return { priceId: fee.PriceId, category: '其他費用', name: fee.PriceName, price: fee.Price, count: 1 }
  })
}

/** A line with the promotion that it counts for. */
export type PromotedLine = OrderLine & { promotion?: number }

/** Refuses a promotion that the buyer counted on and that has ended. */
function applyPromotions(
  world: World,
  service: SampleService,
  ids: number[],
  lines: PromotedLine[],
  running = service.isQuotation ? [] : currentPromotions(world, service),
) {
  const promotionTiers: PromotionTier[] = []
  let allowsCoupons = true
  // The set keeps an id that was sent twice from being discounted twice.
  for (const id of new Set(ids)) {
    // For a quotation service the default list is empty, so any promotion id in its cart is
    // refused. Quotations pass in their own list instead.
    const promotion = running.find(({ PromotionId }) => PromotionId === id)
    if (!promotion) throw new Refusal(404012, '優惠活動已結束')
    let pieces = 0
    for (const line of lines) if (line.promotion === id) pieces += line.count
    // Takes the highest tier reached. With tiers at 2 and 5 pieces and 6 pieces in the cart, both
    // qualify and the one for 5 comes first.
    const [tier] = promotion.DetailList.filter(({ Quantity }) => pieces >= Quantity).sort(
      (a, b) => b.Quantity - a.Quantity,
    )
    // A promotion with too few pieces gives nothing, and it doesn't block coupons either.
    if (!tier) continue
    const { Quantity: quantity, DiscountAmount: discount_amount } = tier
    // The tier's discount is per piece and covers all the pieces, not just those above the
    // threshold: 80 off with 6 pieces makes 480.
    promotionTiers.push({ quantity, discount_amount, total_discount: discount_amount * pieces, is_delete: false })
    // One applied promotion that excludes coupons is enough to exclude them for the whole order.
    allowsCoupons &&= promotion.IsCombineDiscountTicket
  }
  const promotionDiscount = promotionTiers.reduce((total, tier) => total + tier.total_discount, 0)
  return { promotionTiers, promotionDiscount, allowsCoupons }
}

function applyCode(world: World, { member }: Buyer, service: SampleService, code: string, total: number) {
  const rule = findRule(world, member, service, code)
  const amount = rule ? amountOff(rule, total) : 0
  // A code that takes nothing off is refused with 404031. One that does may still have a refusal
  // of its own among the sample codes, and passes only without one.
  const refusal = amount ? sampleCodes.get(code)?.orderRefusal : 404031
  if (refusal) throw new Refusal(refusal, '不符合代碼的使用條件')
  return { code, amount }
}

type Cart = Pick<
  OrderRequest,
  | 'service_id'
  | 'details'
  | 'promotion_id_list'
  | 'DiscountCode'
  | 'TicketInstanceId'
  | 'BonusUsed'
  | 'EnterPriseCoinUsed'
>

export const subtotalOf = (lines: OrderLine[]) => lines.reduce((sum, { price, count }) => sum + price * count, 0)

function applyCoupon(world: World, { member }: Buyer, service: SampleService, coupon: number, amount: number) {
  const found = couponsFor(world, member, service, amount).find(({ id }) => id === coupon)
  // The second condition keeps the cost from going below zero: a coupon for 100 with a minimum of
  // 50 fits an amount of 80, but is refused here.
  if (!found || found.kind.discount > amount) throw new Refusal(404009, '無效的優惠券')
  return { id: found.id, name: found.kind.name, amount: found.kind.discount }
}

/** Prices an order without spending anything. Refuses every line and discount that doesn't hold. */
export function priceOrder(shop: Shop, buyer: Buyer, cart: Cart): Pricing {
  const { world } = shop
  const service = findService(cart.service_id)
  const lines = priceLines(shop, service, cart.details)
  const subtotal = subtotalOf(lines)
  // The coupon flag is taken out so that it doesn't end up in the returned pricing with the other
  // promotion fields.
  const { allowsCoupons, ...promotions } = applyPromotions(world, service, cart.promotion_id_list, lines)
  let cost = subtotal - promotions.promotionDiscount

  const code = cart.DiscountCode ? applyCode(world, buyer, service, cart.DiscountCode, cost) : null
  cost -= code?.amount ?? 0

  if (cart.TicketInstanceId && !allowsCoupons) throw new Refusal(404009, '無效的優惠券')
  const coupon = cart.TicketInstanceId ? applyCoupon(world, buyer, service, cart.TicketInstanceId, cost) : null
  cost -= coupon?.amount ?? 0

  const [bonusUsed, coinsUsed] = [cart.BonusUsed ?? 0, cart.EnterPriseCoinUsed ?? 0]
  // The limit for points assumes that all available coins are spent first. At a cost of 500 with
  // 300 coins and 400 points, no more than 200 points are accepted, even if the buyer uses no
  // coins.
  const most = spendable(world, buyer, service, cost)
  // Negative amounts must be refused because subtracting them would raise the cost.
  if (bonusUsed < 0 || coinsUsed < 0 || bonusUsed > most.points || coinsUsed > most.coins)
    throw new Refusal(404011, 'Mobbo幣不足，或超過訂單金額')
  cost -= bonusUsed + coinsUsed

  return { lines, subtotal, ...promotions, code, coupon, bonusUsed, coinsUsed, cost }
}

/** Prices a vendor's quotation with all running promotions. Points and coins pay as much of it as they can. */
export function priceQuotation(
  world: World,
  { serviceId, memberId: member }: Pick<Order, 'serviceId' | 'memberId'>,
  lines: PromotedLine[],
  choice: { code: string; coupon: number; usesPoints: boolean },
): Pricing {
  const service = findService(serviceId)
  const running = currentPromotions(world, service)
  // The ids come from the same list that is searched for them, so the refusal of an ended
  // promotion can't occur here.
  const ids = running.map(({ PromotionId }) => PromotionId)
  const subtotal = subtotalOf(lines)
  const { promotionTiers, promotionDiscount } = applyPromotions(world, service, ids, lines, running)
  let cost = subtotal - promotionDiscount

  const code = choice.code ? applyCode(world, { member }, service, choice.code, cost) : null
  cost -= code?.amount ?? 0
  const coupon = choice.coupon ? applyCoupon(world, { member }, service, choice.coupon, cost) : null
  cost -= coupon?.amount ?? 0
  // Takes the full amounts from spendable, so they need no check against it. A cost of 1000 with
  // 300 coins and 200 points leaves 500.
  const { points: bonusUsed, coins: coinsUsed } = choice.usesPoints
    ? spendable(world, { member }, service, cost)
    : { points: 0, coins: 0 }
  cost -= bonusUsed + coinsUsed
  return { lines, subtotal, promotionTiers, promotionDiscount, code, coupon, bonusUsed, coinsUsed, cost }
}
