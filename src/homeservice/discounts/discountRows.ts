/*
 * Turns the discounts of an order or a quotation into display rows, and into the facts a person
 * agrees to. Each kind of discount gives a list of rows that is empty when the kind doesn't apply,
 * so the lists can simply be spread one after another. The amounts are read from totals that are
 * already computed and not worked out again, and the agreement's facts are made from the same
 * rows, so both show the same figures.
 */
import { $priceFormat } from '@/base/formats'
import { amountFact, type Fact } from '@/shell/page/useAgreement'
import type { Discount } from '../parts/money'
import { discountRate } from '../parts/discountRate'
import { chosenCoupon, codeKind } from './couponData'
import { t } from './texts'
import type { Discounts } from './useDiscounts'

export interface DiscountRow {
  /** The kind of discount. */
  title: string
  text: string
  amount: number
  note?: string
}

const promotionRow = ({ ruleQuantity: quantity, ruleDiscountAmount, totalDiscount }: Discount): DiscountRow => ({
  title: t('ServiceCoupon.PromotionTitle'),
  text: t('ServiceCheckout.ItemDetailPromotionDiscountAmount', { quantity, amount: $priceFormat(ruleDiscountAmount) }),
  amount: totalDiscount,
})

function codeRows({ serviceCouponData, amounts }: Discounts) {
  const { DiscountRule: rule, OrderActivityType } = serviceCouponData.discount.detail ?? {}
  if (!rule) return []
  const isReferral = OrderActivityType === codeKind.referral
  const kind = isReferral ? 'RecommendOffer' : 'CodeDiscount'
  // A zero or missing amount gives an empty list, which `flat` drops below. A rule with only an
  // amount thus yields one sentence without a stray space, and a rule with both yields two, joined
  // by a space.
  const describe = (unit: 'Amount' | 'Percent', amount?: number | null) =>
    amount
      ? t(`ServiceCheckout.ItemDetail${kind}${unit}`, {
          quantity: rule.MinimumConsumptionAmount,
          amount: $priceFormat(amount),
        })
      : []
  const text = [
    describe('Amount', rule.DiscountAmount),
    describe('Percent', rule.DiscountPercent && discountRate(rule.DiscountPercent)),
  ]
    .flat()
    .join(' ')
  const title = t(`ServiceCoupon.${isReferral ? 'RecommendOfferTitle' : 'DiscountTitle'}`)
  return [{ title, text, amount: amounts.codeDiscountAmount }]
}

function couponRows({ serviceCouponData, amounts: { ticketAmount } }: Discounts) {
  const coupon = chosenCoupon(serviceCouponData.ticket)
  // A chosen coupon that takes nothing off gets no row.
  return coupon && ticketAmount
    ? [{ title: t('ServiceCoupon.TicketTitle'), text: coupon.Name, amount: ticketAmount }]
    : []
}

function pointRows({ serviceCouponData, enterpriseCoins, amounts: { bonusAmount } }: Discounts) {
  if (serviceCouponData.bonus.state !== 'used') return []
  const text = t('ServiceCheckout.ItemDetailBonusDiscountAmount', { bonusAmount })
  const note = t('ServiceCheckout.ItemDetailEnterpriseBonusDiscountAmount', { bonusAmount: enterpriseCoins })
  const title = t('ServiceCoupon.BonusTitle')
  // Without enterprise coins the note is left undefined, so that no note about 0 coins appears.
  return [{ title, text, amount: bonusAmount, note: enterpriseCoins ? note : undefined }]
}

/** What each discount takes off, in the order in which they are applied. */
export const discountRows = (discounts: Discounts): DiscountRow[] => [
  ...discounts.promotions.map(promotionRow),
  ...codeRows(discounts),
  ...couponRows(discounts),
  ...pointRows(discounts),
]

/** What a person agrees to with an order or a quotation: what they get, and all that they give for it. */
export const termsOf = (items: Fact[], totalLabel: string, discounts: Discounts): Fact[] => [
  ...items,
  ...discountRows(discounts).map(({ title, amount }) => amountFact(title, amount)),
  amountFact(totalLabel, discounts.amounts.discountPrice),
]
