import { listOf, sum } from '@/base/data'
import type { Quotation } from '@/backend/records/orders'
import type { Promotion } from '@/backend/records/services'
import { promotionDiscounts } from '../../parts/money'
import { variantNames } from '../variantNames'

/** The quoted items under their categories. An item with a count of 0 is left out. */
export function quotedCategories({ Items }: Pick<Quotation, 'Items'>) {
  const shown = listOf(Items).filter((item) => item.PriceCount > 0 || variantNames(item))
  return [...new Set(shown.map(({ Category }) => Category))].map((name) => ({
    name,
    rows: shown
      .filter(({ Category }) => Category === name)
      .map((item) => ({
        text: `${[item.PriceName, variantNames(item)].filter(Boolean).join('/')} x ${item.PriceCount}`,
        amount: item.Price * item.PriceCount,
      })),
  }))
}

/** The promotions that take something off, and what is left to pay. */
export function quotedTotals({ Items }: Pick<Quotation, 'Items'>, promotions: Promotion[]) {
  const items = listOf(Items)
  const pieces = items.map(({ Promotion, PriceCount }) => ({
    promotionId: listOf(Promotion)[0]?.Id,
    count: PriceCount,
  }))
  const applied = promotionDiscounts(promotions, pieces).filter(({ totalDiscount }) => totalDiscount)
  const subtotal = sum(items.map(({ Price, PriceCount }) => Price * PriceCount))
  return { applied, priceTotal: subtotal - sum(applied.map(({ totalDiscount }) => totalDiscount)) }
}

/** Why a quotation takes no answer any more; undefined if it still does. */
export function closedState({ Status }: Pick<Quotation, 'Status'>) {
  if (Status?.Id === 2 || Status?.Id === 3) return 'confirmed'
  return Status?.Id === 4 ? 'cancelled' : undefined
}
