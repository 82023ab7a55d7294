/*
 * Drives the cart the way the page does, through the product sheet, with real rules and money
 * functions and only the toast mocked. The tests cover editing, promotion tiers, merging lines,
 * limits and picking variants.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { reactive, ref } from 'vue'
import type { Promotion } from '@/backend/records/services'
import { showToptip } from '@/ui/topTip'
import { aCategory, anItem, aProduct, aSku } from '../../parts/itemFixtures'
import type { Item } from '../../parts/selection'
import { listPrices, variantsOnOffer } from './cartRules'
import { useCart } from './useCart'

vi.mock('@/ui/topTip')
// One test compares the complete list of toast calls, so none may remain from an earlier test.
beforeEach(() => void vi.mocked(showToptip).mockClear())

/**
 * From four pieces on, each piece costs 30 less.
 */
const fromFour = { PromotionId: 7, DetailList: [{ Id: 1, Quantity: 4, DiscountAmount: 30 }] } as Promotion

const first = <T>(list: T[]) => list[0] ?? expect.fail('The list is empty')

function cartWith(items: Item[], max_limit = 0) {
  // Must be reactive, because the cart changes the items' counts in place and its lines are
  // computed from them. A `max_limit` of 0 means the category has no limit.
  const category = reactive(aCategory({ price_option: items, max_limit }))
  const categories = ref([category])
  const cart = useCart({ service: ref(null), categories, promotions: ref([fromFour]) })
  return {
    cart,
    add: () => cart.clickSelectProduct(category, first(category.price_option)),
    edit: (line = first(cart.lines)) => cart.clickSelectProduct(line.category, line.item, line),
    counts: () => cart.lines.map(({ count }) => count),
  }
}

describe('editing a line', () => {
  // With 5 of 5 in the cart, the room is 5 - 5 + 5 = 5, as the edited pieces are freed. Otherwise
  // it would be 0 and the sheet would not open.
  it.each([3, 5])('of %d keeps its quantity under a limit of 5', (num) => {
    const { cart, edit, counts } = cartWith([anItem({ num, max_limit: 5 })], 5)
    edit()
    cart.sheet.setQuantity(num)
    expect(cart.sheet.isOpen).toBe(true)
    cart.sheet.confirm()
    expect(counts()).toEqual([num])
  })

  it('shows only the tier that the order will reach', () => {
    const { cart, edit } = cartWith([anItem({ num: 3, promotion_list: [7] })])
    edit()
    // Three pieces stay below the tier: 3 × 100 = 300. Four reach it: 4 × (100 - 30) = 280.
    expect(cart.sheet.product?.amount).toBe(300)
    cart.sheet.setQuantity(4)
    expect(cart.sheet.product?.amount).toBe(280)
    cart.sheet.confirm()
    expect(cart.totals.priceTotal).toBe(280)
  })

  // The two pieces at 100 move to the SKU at 150 that already has one, giving 3 × 150 = 450.
  it('into a variant that has a line merges the two', () => {
    const { cart, edit, counts } = cartWith([aProduct([aSku([11, 21], 100, 2), aSku([11, 22], 150, 1)])])
    edit()
    cart.sheet.pick(2, 22)
    cart.sheet.confirm()
    expect([counts(), cart.lines[0]?.item.num, cart.totals.subtotal]).toEqual([[3], 3, 450])
  })
})

describe('adding', () => {
  it("keeps a typed quantity within both the item's and the category's limit, and counts a double tap once", () => {
    const { cart, add, counts } = cartWith([anItem({ num: 2, max_limit: 5 }), anItem({ num: 6 })], 10)
    add()
    // The item has room for 5 - 2 = 3, the category for 10 - 8 = 2, so the typed 6 becomes 2.
    cart.sheet.setQuantity(6)
    expect(cart.sheet.canStep(1)).toBe(false)
    cart.sheet.confirm()
    cart.sheet.confirm()
    expect(counts()).toEqual([4, 6])

    add()
    expect(cart.sheet.isOpen).toBe(false)
    expect(cart.canStepLine(first(cart.lines.slice(1)), 1)).toBe(false)
    // One toast each for the plus in the sheet, the refused opening and the plus on the line.
    expect(vi.mocked(showToptip).mock.calls).toEqual(Array(3).fill(['超過品項最大數量']))
  })

  it('needs a combination that exists', () => {
    const product = aProduct([aSku([11, 21], 100), aSku([11, 22], 100), aSku([12, 21], 150)])
    const { cart, add, counts } = cartWith([product])
    const offered = () =>
      variantsOnOffer(product, cart.sheet.picks).map(({ Options }) => Options.map(({ Name }) => Name).join())
    add()
    expect(listPrices(product)).toEqual([100, 150])
    cart.sheet.pick(2, 22)
    expect(offered()).toEqual(['單人,雙人', '米白,霧灰'])
    // Option 12 exists only together with 21, so the pair 12 and 22 matches no SKU, has no amount
    // and cannot be confirmed.
    cart.sheet.pick(1, 12)
    expect(offered()).toEqual(['單人,雙人', '米白'])
    cart.sheet.confirm()
    expect(counts()).toEqual([])
    cart.sheet.pick(2, 21)
    expect(cart.sheet.product?.amount).toBe(150)
  })
})
