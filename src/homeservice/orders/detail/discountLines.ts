/*
 * Builds the discount lines of an order from four sources: promotion tiers, a discount code, a
 * ticket, and points with coins. Each helper returns a list, empty when the order has no such
 * discount, so the results can simply be joined in display order. Discounts that have lapsed stay
 * in the list and are marked as void.
 */
import { listOf, sum } from '@/base/data'
import { $priceFormat } from '@/base/formats'
import type { OrderDetail } from '@/backend/records/orders'
import { discountRate } from '../../parts/discountRate'
import { cancelledStages } from '../stages'
import { t } from './texts'

export interface DiscountLine {
  text: string
  /** None for a remark on the line before. */
  amount?: string
  /** It no longer applies. */
  isVoid: boolean
}

const off = (amount: number) => `-$ ${$priceFormat(amount)}`

/** Of several tiers for the same quantity, only the last counts. */
const promotionLines = ({ PromotionData }: OrderDetail): DiscountLine[] => {
  const tiers = listOf(PromotionData?.detail_list)
  // A tier is dropped if a later one has the same quantity: of the quantities 2, 4, 2 the second
  // and third remain, in that order.
  return tiers
    .filter(({ quantity }, index) => !tiers.slice(index + 1).some((later) => later.quantity === quantity))
    .map(({ quantity, discount_amount, total_discount, is_delete }) => ({
      text: t('ServiceOrderDetail.ItemDetailPromotionDiscountAmount', {
        quantity,
        amount: $priceFormat(discount_amount),
      }),
      amount: off(total_discount),
      isVoid: is_delete,
    }))
}

function codeLines({ RecommendOfferOrCodeDiscountDetail }: OrderDetail): DiscountLine[] {
  const discount = RecommendOfferOrCodeDiscountDetail?.DetailData
  if (!discount || discount.OrderDiscountAmount <= 0) return []
  // The minimum amount is renamed because the texts take it as their `quantity`.
  const { DiscountRuleId: rule, MinAmount: quantity, DiscountAmount, DiscountPercent } = discount
  const rate = discountRate(DiscountPercent)
  const texts = new Map([
    [
      1,
      t('ServiceOrderDetail.ItemDetailCodeDiscountRecommendOfferAmount', {
        quantity,
        amount: $priceFormat(DiscountAmount),
      }),
    ],
    [2, t('ServiceOrderDetail.ItemDetailCodeDiscountRecommendOfferPercent', { quantity, amount: rate })],
  ])
  // A rule without a text of its own still gets a line, with an empty text, so its amount isn't
  // lost.
  return [{ text: texts.get(rule) ?? '', amount: off(discount.OrderDiscountAmount), isVoid: !discount.IsValid }]
}

const ticketLines = ({ CustomerOrders: { TicketInfo } }: OrderDetail): DiscountLine[] =>
  listOf(TicketInfo)
    .slice(-1)
    .map(({ Name, Discount, IsDisable }) => ({ text: Name, amount: off(Discount), isVoid: IsDisable }))

/** The points and coins that were spent; of a cancelled order, those that were given back. */
function pointLines({ CustomerOrders: { BonusInfo, EnterpriseCoinInfo, process_id } }: OrderDetail): DiscountLine[] {
  if (!BonusInfo && !EnterpriseCoinInfo) return []
  const isCancelled = cancelledStages.includes(process_id)
  // For a cancelled order, the last entry of the history supplies the points given back and their
  // value.
  const last = listOf(BonusInfo?.BonusHistory).at(-1)
  const coins = (isCancelled ? EnterpriseCoinInfo?.LeftAmount : EnterpriseCoinInfo?.Amount) ?? 0
  const points = (isCancelled ? last?.BonusPoint : BonusInfo?.UsedPoint) ?? 0
  const value = (isCancelled ? last?.BonusAmount : BonusInfo?.DiscountAmount) ?? 0
  // Points count by their value in money, while coins are added as they are: points worth 100 and
  // 30 coins give 130.
  const amount = $priceFormat(sum([value, coins]))
  const sign = isCancelled ? '-' : ''
  // Before a cancellation the line is never void, even if the history is disabled. After it, a
  // disabled last entry or returned coins are enough.
  const isVoid = isCancelled && Boolean(last?.Disable || coins)
  const texts = [
    t('ServiceOrderDetail.ItemDetailBonusUse'),
    sum([points, coins]),
    `${t('ServiceOrderDetail.ItemDetailBonusAmount')}$ ${sign}${amount}`,
  ]
  const line = { text: texts.join(' '), amount: `-$ ${amount}`, isVoid }
  // Without an amount, since the coins are already part of the line before and would otherwise
  // seem to be taken off twice.
  const remark = { text: t('ServiceOrderDetail.ItemDetailEnterpriseBonus', { bonus: coins }), isVoid }
  return coins ? [line, remark] : [line]
}

/** The discounts of an order, whether they still apply or not. */
export const discountLines = (order: OrderDetail) => [
  ...promotionLines(order),
  ...codeLines(order),
  ...ticketLines(order),
  ...pointLines(order),
]
