/*
 * Matches the lines of an old order with the categories offered now, by name, and writes
 * quantities, checks and notes straight into the given selection. Each helper returns how many old
 * lines it recognised. These counts are summed by kind and compared with the number of old lines
 * at the end, so a helper that miscounts would raise or hide a notice of change. The selection has
 * to start empty, since SKUs without a match are left as they are.
 */
import { listOf } from '@/base/data'
import type { OrderDetail } from '@/backend/records/orders'
import { categoryKind, type Category, type Item } from '../../../parts/selection'

type OldOrder = Pick<OrderDetail, 'CustomerOrderDetails' | 'CustomerOrderOptionDetails' | 'CustomerOrderQAs'>
type OldItem = OldOrder['CustomerOrderDetails'][number]
type OldOption = OldOrder['CustomerOrderOptionDetails'][number]

const countOf = (items: OldItem[]) => items.reduce((sum, { price_count }) => sum + price_count, 0)

/** Takes over the quantities of a product's SKUs, and returns how many of the old lines were found. */
function repeatProduct(item: Item, old: OldItem[]) {
  // A line counts as found only if the product's name, the SKU and its price are all unchanged. A
  // line without a SKU finds nothing.
  const matches = old.flatMap((line) => {
    const sku = item.ProductInfo?.Skus.find(
      ({ SkuId, Price }) => SkuId === line.ProductInfo?.Sku?.SkuId && Price === line.price,
    )
    return sku && line.price_name === item.price_name ? { line, sku } : []
  })
  for (const { line, sku } of matches) sku.num = line.price_count
  // The product's own quantity is the sum over its SKUs: 2 of one and 3 of another make 5.
  item.num = countOf(matches.map(({ line }) => line))
  return matches.length
}

function repeatItem(item: Item, old: OldItem[]) {
  // A quantity above the item's limit is no match, so it is dropped and reported instead of being
  // cut down to the limit.
  const matches = old.filter(
    ({ price_name, price, price_count }) =>
      price_name === item.price_name && price === item.price && price_count <= item.max_limit,
  )
  item.num = matches[0]?.price_count ?? 0
  return matches.length
}

function repeatItems({ price_option, max_limit }: Category, old: OldItem[]) {
  // The limit applies to all old lines of the category together, and 0 means none. With a limit of
  // 4, lines of 2 and 3 add up to 5, so the plain items get nothing; products are still matched.
  const isTooMany = max_limit > 0 && countOf(old) > max_limit
  return price_option.reduce(
    (found, item) => found + (item.ProductInfo ? repeatProduct(item, old) : repeatItem(item, isTooMany ? [] : old)),
    0,
  )
}

function repeatChoices({ option, category_option, max_limit }: Category, old: OldOption[]) {
  // Only a multiple choice has a limit to exceed. Beyond it, no choice is taken over, as there is
  // no telling which ones to keep.
  const isTooMany = category_option === categoryKind.multiple && max_limit > 0 && old.length > max_limit
  let found = 0
  for (const choice of option) {
    const matches = isTooMany ? 0 : old.filter(({ od_name }) => od_name === choice.option_name).length
    // In a single choice, `found` is above 0 once an earlier option has matched, so later ones
    // stay unchecked. They are still counted below, so a second answer doesn't by itself report a
    // change.
    choice.isCheck = matches > 0 && !(category_option === categoryKind.single && found > 0)
    found += matches
  }
  return found
}

/**
 * Fills an empty selection with what an old order had. `isServiceModify` tells which kinds of its lines are no longer
 * offered as they were.
 */
export function repeatSelection(category: Category[], order: OldOrder) {
  const items = listOf(order.CustomerOrderDetails)
  const options = listOf(order.CustomerOrderOptionDetails)
  const notes = listOf(order.CustomerOrderQAs)
  const found = { price: 0, select: 0, note: 0 }

  for (const each of category) {
    const sameCategory = ({ category_name }: { category_name: string }) => category_name === each.category_name
    if (each.category_option === categoryKind.priced) found.price += repeatItems(each, items.filter(sameCategory))
    else if (each.category_option !== categoryKind.note)
      found.select += repeatChoices(each, options.filter(sameCategory))
    else {
      // A category holds one note, so the first is used; a second one of the same category leaves
      // the count short and is reported as a change.
      const note = notes.find(sameCategory)
      each.optionNote = note?.answer ?? ''
      if (note) found.note++
    }
  }

  const names = new Set(category.map(({ category_name }) => category_name))
  // The count alone could be right by chance, since an option listed twice is counted twice and
  // could make up for a lost line. The check of the names catches lines whose category is gone.
  const isChanged = (lines: { category_name: string }[], count: number) =>
    count !== lines.length || lines.some(({ category_name }) => !names.has(category_name))
  return {
    optionData: { category },
    isServiceModify: {
      price: isChanged(items, found.price),
      select: isChanged(options, found.select),
      note: isChanged(notes, found.note),
    },
  }
}
