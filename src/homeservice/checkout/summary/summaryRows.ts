import { joinTexts } from '@/base/data'
import { cartLines, skuOptionNames } from '../../parts/selection'
import type { Checkout } from '../checkoutState'

export const itemRows = ({ categories, fees }: Checkout) => [
  ...cartLines(categories).map(({ item, sku, count, price }) => ({
    text: `${[item.price_name, ...(sku ? skuOptionNames(item, sku) : [])].join('/')} x ${count}`,
    amount: price * count,
  })),
  ...fees.map(({ PriceName, Price }) => ({ text: joinTexts([PriceName, 'x 1']), amount: Price })),
]
