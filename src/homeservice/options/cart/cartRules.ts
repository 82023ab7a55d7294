import { sum } from '@/base/data'
import { variantProduct, type CartLine, type Category, type CountedSku, type Item } from '../../parts/selection'
import { quantityIn } from '../optionRules'

/** How many more pieces the item's and the category's limits allow. A line that is being edited doesn't count. */
export function roomFor(category: Category, item: Item, edited?: CartLine) {
  const freed = edited?.count ?? 0
  const inItem = item.max_limit - item.num + freed
  const inCategory = category.max_limit ? category.max_limit - quantityIn(category) + freed : Infinity
  return { inItem, inCategory, total: Math.min(inItem, inCategory) }
}

/** Adds pieces to an item or to one of its SKUs. A negative count removes them. */
export function addPieces({ item, sku }: Pick<CartLine, 'item' | 'sku'>, count: number) {
  if (sku) sku.num = (sku.num ?? 0) + count
  item.num = sku ? sum(item.ProductInfo?.Skus.map(({ num }) => num ?? 0) ?? []) : item.num + count
}

/** The chosen option's id, by the id of its variant. */
export type Picks = Partial<Record<number, number>>

export const picksOf = (sku?: CountedSku): Picks =>
  Object.fromEntries(sku?.VariantsAndOptions.map((each) => [each.ProductVariantId, each.ProductVariantOptionId]) ?? [])

const optionIdsOf = (sku: CountedSku) => sku.VariantsAndOptions.map((each) => each.ProductVariantOptionId)

/** The SKU that consists of exactly the picked options. */
export function pickedSku(item: Item, picks: Picks) {
  const picked = Object.values(picks)
  return variantProduct(item)?.Skus.find((sku) => {
    const ids = optionIdsOf(sku)
    return ids.length === picked.length && ids.every((id) => picked.includes(id))
  })
}

/**
 * The variants with the options that some SKU combines with another variant's pick. The first variant always offers
 * all that exist, so that every SKU stays within reach.
 */
export function variantsOnOffer(item: Item, picks: Picks) {
  const { Variants = [], Skus = [] } = variantProduct(item) ?? {}
  return Variants.map((variant, position) => {
    const others = Variants.filter((other) => other !== variant).flatMap((other) => picks[other.ProductVariantId] ?? [])
    const isFree = position === 0 || !others.length
    const offered = Skus.map(optionIdsOf)
      .filter((ids) => isFree || ids.some((id) => others.includes(id)))
      .flat()
    return { ...variant, Options: variant.Options.filter((option) => offered.includes(option.ProductVariantOptionId)) }
  })
}

/** The unit price before promotions: one amount, or the lowest and highest while no SKU is chosen. */
export function listPrices(item: Item, sku?: CountedSku) {
  const prices = (sku ? [sku] : (variantProduct(item)?.Skus ?? [])).map(({ Price }) => Price)
  return prices.length ? [...new Set([Math.min(...prices), Math.max(...prices)])] : [item.price]
}
