import { joinTexts } from '@/base/data'
import { amountFact, type Fact } from '@/shell/page/useAgreement'
import { cartLines, skuOptionNames } from '../../parts/selection'
import type { Checkout } from '../checkoutState'
import { t } from '../texts'

export const itemRows = ({ categories, fees }: Checkout) => [
  ...cartLines(categories).map(({ item, sku, count, price }) => ({
    text: `${[item.price_name, ...(sku ? skuOptionNames(item, sku) : [])].join('/')} x ${count}`,
    amount: price * count,
  })),
  ...fees.map(({ PriceName, Price }) => ({ text: joinTexts([PriceName, 'x 1']), amount: Price })),
]

/** What the buyer agrees to with the order. */
export const orderTerms = (checkout: Checkout): Fact[] => [
  ...itemRows(checkout).map(({ text }) => ({ label: t('ServiceCheckout.PurchaseDetailTitle'), value: text })),
  amountFact(t('ServiceCheckout.AmountAreaPrice'), checkout.discountPrice),
]
