import { $priceFormat } from '@/base/formats'
import { cartLines, skuOptionNames } from '../../order/selection'
import type { Checkout } from '../checkoutState'
import { t } from '../texts'

export interface SummaryRow {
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
    text: t('ServiceCheckout.ItemDetailPromotionDiscountAmount', { quantity, amount: $priceFormat(ruleDiscountAmount) }),
    amount: totalDiscount,
  }))

export const discountRows = (checkout: Checkout): SummaryRow[] => [...promotionRows(checkout)]
