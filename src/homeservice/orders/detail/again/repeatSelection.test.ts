/*
 * Checks how an old order is carried over into a freshly built selection, and when the result
 * reports a change. The sample group has a priced category with a plain item and a product, two
 * categories of choices and one for a note. Each test varies either the old order or the limit of
 * the priced category.
 */
import { expect, it } from 'vitest'
import type { OptionGroup } from '@/backend/records/services'
import { emptySelection } from '../../../parts/selection'
import { repeatSelection } from './repeatSelection'

/**
 * Two SKUs with different prices: an old line has to match both the id and the price to be found.
 */
const towel = {
  VariantCount: 1,
  Variants: [],
  Skus: [
    { SkuId: 1, Price: 390 },
    { SkuId: 2, Price: 690 },
  ],
}
/**
 * A `max_limit` of 0 on the category means no limit. The 0 on '室內機' is another matter: the first
 * test expects a quantity of 2 there, so it counts on emptySelection turning it into a limit of at
 * least 2.
 */
const group = (max_limit = 0) =>
  emptySelection({
    service_detail: [
      {
        category: [
          {
            category_name: '機型',
            category_option: 1,
            max_limit,
            price_option: [
              { price_name: '室內機', price: 2200, max_limit: 0 },
              { price_name: '毛巾', price: 390, max_limit: 5, ProductInfo: towel },
            ],
          },
          { category_name: '年數', category_option: 2, option: [{ option_name: '5 年' }, { option_name: '10 年' }] },
          { category_name: '加強', category_option: 4, max_limit: 1, option: [{ option_name: '廚房' }] },
          { category_name: '備註', category_option: 5 },
        ],
      },
    ],
  } as unknown as OptionGroup)

/**
 * Without a SkuId the line has no ProductInfo, as for an item that isn't a product.
 */
const item = (price_name: string, price: number, price_count: number, SkuId?: number) => ({
  category_name: '機型',
  price_name,
  price,
  price_count,
  ProductInfo: SkuId ? { Sku: { SkuId, VariantsAndOptions: [] } } : null,
})
const order = {
  CustomerOrderDetails: [item('室內機', 2200, 2), item('毛巾', 690, 3, 2)],
  CustomerOrderOptionDetails: [{ category_name: '年數', od_name: '10 年' }],
  CustomerOrderQAs: [{ category_name: '備註', answer: '有霉味' }],
}

it('takes over quantities, choices and notes', () => {
  const { optionData, isServiceModify } = repeatSelection(group(), order)
  // The gap skips '加強', for which the old order has no line.
  const [items, years, , note] = optionData.category
  expect(items?.price_option.map(({ num }) => num)).toEqual([2, 3])
  // The old line names SKU 2 at 690, so its 3 pieces go there and SKU 1 stays at 0.
  expect(items?.price_option[1]?.ProductInfo?.Skus.map(({ num }) => num)).toEqual([0, 3])
  expect(years?.option.map(({ isCheck }) => isCheck)).toEqual([false, true])
  expect(note?.optionNote).toBe('有霉味')
  expect(isServiceModify).toEqual({ price: false, select: false, note: false })
})

// Each case leaves fewer lines found than the old order had. With the new price, 2000 doesn't
// match 2200, so 0 of 1 lines are found. '浴室' isn't offered, and two choices also exceed the limit
// of 1.
it.each([
  ['a new price', { CustomerOrderDetails: [item('室內機', 2000, 2)] }, { price: true }],
  ['a category that is gone', { CustomerOrderQAs: [{ category_name: '舊問題', answer: '是' }] }, { note: true }],
  [
    'more choices than are allowed now',
    { CustomerOrderOptionDetails: ['廚房', '浴室'].map((od_name) => ({ category_name: '加強', od_name })) },
    { select: true },
  ],
])('tells of %s', (_, change, expected) => {
  // The lists are null rather than empty, which also checks that a missing list counts as no
  // lines.
  const emptyLists = { CustomerOrderDetails: null, CustomerOrderOptionDetails: null, CustomerOrderQAs: null }
  const nothing = emptyLists as unknown as typeof order
  const unchanged = { price: false, select: false, note: false }
  expect(repeatSelection(group(), { ...nothing, ...change }).isServiceModify).toEqual({ ...unchanged, ...expected })
})

// Two pieces against a limit of 1: nothing is taken over, not even a part, and the price counts as
// changed.
it('leaves out quantities above the limit of the category', () => {
  const selection = repeatSelection(group(1), { ...order, CustomerOrderDetails: [item('室內機', 2200, 2)] })
  expect(selection.optionData.category[0]?.price_option[0]?.num).toBe(0)
  expect(selection.isServiceModify.price).toBe(true)
})

// Both answers are still offered, so both match, but only the first one met in the category's own
// order is checked.
it('keeps only the first of two answers to a single choice', () => {
  const both = ['5 年', '10 年'].map((od_name) => ({ category_name: '年數', od_name }))
  const { category } = repeatSelection(group(), { ...order, CustomerOrderOptionDetails: both }).optionData
  expect(category[1]?.option.map(({ isCheck }) => isCheck)).toEqual([true, false])
})
