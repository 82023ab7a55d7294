import { $priceFormat } from '@/base/formats'
import { chosenCoupon, codeKind } from '../../discounts/couponData'
import type { Discounts } from '../../discounts/useDiscounts'
import { cartLines, skuOptionNames } from '../../order/selection'
import type { Checkout } from '../checkoutState'
import { t } from '../texts'

interface SummaryRow {
  text: string
  amount: number
  note?: string
}

export const itemRows = ({ categories, fees }: Checkout): SummaryRow[] => [
  ...cartLines(categories).map(({ item, sku, count, price }) => ({
    text: `${[item.price_name, ...(sku ? skuOptionNames(item, sku) : [])].join('/')} x ${count}`,
    amount: price * count,
  })),
  ...fees.map(({ PriceName, Price }) => ({ text: `${PriceName} x 1`, amount: Price })),
]

const promotionRows = ({ selectedPromotionList }: Checkout) =>
  selectedPromotionList.map(({ ruleQuantity: quantity, ruleDiscountAmount, totalDiscount }) => ({
    text: t('ServiceCheckout.ItemDetailPromotionDiscountAmount', {
      quantity,
      amount: $priceFormat(ruleDiscountAmount),
    }),
    amount: totalDiscount,
  }))

function codeRows({ serviceCouponData, amounts }: Discounts) {
  const { DiscountRule: rule, OrderActivityType } = serviceCouponData.discount.detail ?? {}
  if (!rule) return []
  const kind = OrderActivityType === codeKind.referral ? 'RecommendOffer' : 'CodeDiscount'
  const describe = (unit: 'Amount' | 'Percent', amount?: number | null) =>
    amount
      ? t(`ServiceCheckout.ItemDetail${kind}${unit}`, {
          quantity: rule.MinimumConsumptionAmount,
          amount: $priceFormat(amount),
        })
      : []
  const text = [describe('Amount', rule.DiscountAmount), describe('Percent', rule.DiscountPercent)].flat().join(' ')
  return [{ text, amount: amounts.codeDiscountAmount }]
}

function couponRows({ serviceCouponData, amounts: { ticketAmount } }: Discounts) {
  const coupon = chosenCoupon(serviceCouponData.ticket)
  return coupon && ticketAmount ? [{ text: coupon.Name, amount: ticketAmount }] : []
}

function pointRows({ serviceCouponData, enterpriseCoins, amounts: { bonusAmount } }: Discounts) {
  if (serviceCouponData.bonus.state !== 'used') return []
  const text = t('ServiceCheckout.ItemDetailBonusDiscountAmount', { bonusAmount })
  const note = t('ServiceCheckout.ItemDetailEnterpriseBonusDiscountAmount', { bonusAmount: enterpriseCoins })
  return [{ text, amount: bonusAmount, note: enterpriseCoins ? note : undefined }]
}

export const discountRows = (checkout: Checkout): SummaryRow[] => [
  ...promotionRows(checkout),
  ...codeRows(checkout.discounts),
  ...couponRows(checkout.discounts),
  ...pointRows(checkout.discounts),
]
