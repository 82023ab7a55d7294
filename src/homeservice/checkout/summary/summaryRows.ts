/*
 * Turns the selected cart lines and the extra fees into rows of text and amount, and passes the
 * texts as labelled terms, with the discounts, to the shared term builder.
 */
import { joinTexts } from '@/base/data'
import { termsOf } from '../../discounts/discountRows'
import { cartLines, skuOptionNames } from '../../parts/selection'
import type { Checkout } from '../checkoutState'
import { t } from '../texts'

/**
 * A line with price 200 and count 3 has the amount 600; a fee counts once.
 */
export const itemRows = ({ categories, fees }: Checkout) => [
  ...cartLines(categories).map(({ item, sku, count, price }) => ({
    text: `${[item.price_name, ...(sku ? skuOptionNames(item, sku) : [])].join('/')} x ${count}`,
    amount: price * count,
  })),
  ...fees.map(({ PriceName, Price }) => ({ text: joinTexts([PriceName, 'x 1']), amount: Price })),
]

export function orderTerms(checkout: Checkout) {
  const items = itemRows(checkout).map(({ text }) => ({ label: t('ServiceCheckout.PurchaseDetailTitle'), value: text }))
  return termsOf(items, t('ServiceCheckout.AmountAreaPrice'), checkout.discounts)
}
