/*
 * Checks the sums of the cart, from promotion tiers to order totals, and the state in which a
 * selection starts. The tests build categories from fixtures and run them through the selection
 * and money functions together, so a change in how cart lines are made shows up here too.
 */
import { describe, expect, it } from 'vitest'
import type { OptionGroup } from '@/backend/records/services'
import { aCategory, anItem, aProduct, aSku } from './itemFixtures'
import { cartPieces, discountPerPiece, itemsTotal, orderTotals, promotionDiscounts } from './money'
import { cartLines, emptySelection, skuOptionNames } from './selection'

/**
 * Each tier is a pair: the quantity to reach, then the discount per piece.
 */
const promotion = (PromotionId: number, ...tiers: [number, number][]) => ({
  PromotionId,
  DetailList: tiers.map(([Quantity, DiscountAmount], Id) => ({ Id, Quantity, DiscountAmount })),
})
const rising = promotion(7, [2, 10], [5, 30])
/**
 * The same tiers the other way round, to show that their position in the list decides, not their
 * size.
 */
const falling = promotion(7, [5, 30], [2, 10])

describe('promotions', () => {
  // Four pieces reach only the tier of 2: 10 × 4 = 40. With `falling`, five pieces reach both
  // tiers and the one of 2 is listed last: 10 × 5 = 50.
  it.each([
    { tiers: rising, count: 1, ruleQuantity: 0, singleDiscount: 0, totalDiscount: 0 },
    { tiers: rising, count: 4, ruleQuantity: 2, singleDiscount: 10, totalDiscount: 40 },
    { tiers: rising, count: 5, ruleQuantity: 5, singleDiscount: 30, totalDiscount: 150 },
    { tiers: falling, count: 5, ruleQuantity: 2, singleDiscount: 10, totalDiscount: 50 },
  ])('$count pieces get the last listed tier reached: $totalDiscount off', ({ tiers, count, ...discount }) => {
    // The id is a text here and a number in the promotion; they match because both are compared as
    // strings.
    expect(promotionDiscounts([tiers], [{ promotionId: '7', count }])).toMatchObject([{ ...discount, totalNum: count }])
  })

  it('count an item for its first promotion only, across categories, and list those that give nothing', () => {
    const inPromotions = (...promotion_list: number[]) => anItem({ num: 1, promotion_list })
    const [first, second, unknown] = [inPromotions(7, 8), inPromotions(8), inPromotions(9)]
    const categories = [aCategory({ price_option: [first, second] }), aCategory({ price_option: [first, unknown] })]
    // `first` is in both categories, so promotion 7 has two pieces and takes off 10 × 2 = 20.
    // Promotion 8 counts only `second`, one piece short of its tier.
    const discounts = promotionDiscounts([rising, promotion(8, [2, 50])], cartPieces(categories))

    expect(discounts.map(({ totalDiscount }) => totalDiscount)).toEqual([20, 0])
    expect([first, second, unknown].map((item) => discountPerPiece(item, discounts))).toEqual([10, 0, 0])
    expect(orderTotals(categories, discounts)).toEqual({ subtotal: 400, totalDiscount: 20, priceTotal: 380 })
  })
})

describe('the cart', () => {
  const product = aProduct([aSku([11, 21], 300, 2), aSku([12, 22], 500, 1), aSku([12, 21], 900)])

  it('prices variants by their SKUs, and a product without variants by the item', () => {
    // With a `VariantCount` of 0 the SKUs are ignored: 2 × 40 = 80, on top of the product's 2 ×
    // 300 + 500 = 1100.
    const plain = anItem({
      num: 2,
      price: 40,
      ProductInfo: product.ProductInfo && { ...product.ProductInfo, VariantCount: 0 },
    })
    expect(itemsTotal([aCategory({ price_option: [product, plain] })])).toBe(1180)
  })

  it('has a line for each SKU that is ordered', () => {
    const lines = cartLines([aCategory({ price_option: [product] })])
    expect(lines.map(({ item, sku }) => sku && skuOptionNames(item, sku).join('/'))).toEqual(['單人/米白', '雙人/霧灰'])
  })

  it('starts empty, with a limit for every item and no null lists', () => {
    const item = { ...anItem({ max_limit: 0, promotion_list: [7] }), Images: null }
    const group = { service_detail: [{ category: [{ ...aCategory(), price_option: [item], option: null }] }] }
    expect(emptySelection(group as unknown as OptionGroup, { withoutPromotions: true })).toMatchObject([
      { option: [], price_option: [{ num: 0, max_limit: 100, Images: [], promotion_list: [] }] },
    ])
  })
})
