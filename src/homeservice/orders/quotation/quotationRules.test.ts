/*
 * Checks the rows and the totals of a quotation with made-up items that cost 500 apiece and all
 * point to promotion 7.
 */
import { expect, it } from 'vitest'
import type { Quotation } from '@/backend/records/orders'
import type { Promotion } from '@/backend/records/services'
import { quotedCategories, quotedTotals } from './quotationRules'

const item = (Category: string, PriceName: string, PriceCount: number, fields = {}) => ({
  Category,
  PriceName,
  Price: 500,
  PriceCount,
  Promotion: [{ Id: 7 }],
  ProductInfo: null,
  ...fields,
})
/**
 * Its variant names keep an item on the list even with a count of 0, unlike the valve in the first
 * test.
 */
const towel = {
  Sku: { VariantsAndOptions: [{ ProductVariantOptionName: '浴巾' }, { ProductVariantOptionName: '米白' }] },
}
const quote = (...Items: ReturnType<typeof item>[]) => ({ Items }) as Pick<Quotation, 'Items'>
const promotion = {
  PromotionId: 7,
  DetailList: [
    { Quantity: 2, DiscountAmount: 100 },
    { Quantity: 5, DiscountAmount: 200 },
  ],
} as Promotion

it('groups the items by category, and leaves out those with a count of 0', () => {
  const quotation = quote(
    item('材料', '水龍頭', 1),
    item('工資', '安裝', 2),
    item('材料', '止水閥', 0),
    item('材料', '毛巾', 0, { ProductInfo: towel }),
  )
  expect(quotedCategories(quotation)).toEqual([
    {
      name: '材料',
      rows: [
        { text: '水龍頭 x 1', amount: 500 },
        { text: '毛巾/浴巾/米白 x 0', amount: 0 },
      ],
    },
    { name: '工資', rows: [{ text: '安裝 x 2', amount: 1000 }] },
  ])
})

// Pieces are counted across items: 3 and 1 make 4, which reaches the tier of 2, so 4 x 100 comes
// off 2000 and leaves 1600. Five pieces reach the next tier: 2500 less 5 x 200 is 1500. A single
// piece reaches none, and the promotion is left out.
it.each([
  [[1], 500, []],
  [[3, 1], 1600, [400]],
  [[5], 1500, [1000]],
])('takes the discount of the reached tier off every piece: %j', (counts, priceTotal, discounts) => {
  const quotation = quote(...counts.map((count) => item('材料', '燈具', count)))
  const totals = quotedTotals(quotation, [promotion])
  expect(totals.priceTotal).toBe(priceTotal)
  expect(totals.applied.map(({ totalDiscount }) => totalDiscount)).toEqual(discounts)
})
