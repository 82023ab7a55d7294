/*
 * Tests how the cart store merges, replaces, counts and sums lines. The tests share one store, so
 * each begins with `fill`, which empties it before adding its lines.
 */
import { expect, it } from 'vitest'
import { useOrderFoodStore, type DiningCartLine } from './orderFood'

const store = useOrderFoodStore()
const large = { SpecSettingId: 1, Name: '大' }
const spicy = { SpecSettingId: 2, Name: '辣' }

const line = (change: Partial<DiningCartLine> = {}): DiningCartLine => ({
  menuSettingId: 7,
  menuPriceId: 70,
  groupName: '麵',
  itemName: '牛肉麵',
  chooseName: '',
  unitPrice: 12,
  quantity: 1,
  chooses: [],
  priceType: 1,
  ...change,
})

const fill = (...lines: Partial<DiningCartLine>[]) => {
  store.resetState()
  lines.forEach((change) => store.addToCart(line(change)))
}
const quantities = () => store.cart.map(({ quantity }) => quantity)

// Dish, points and the set of options decide whether lines are equal; the order of the options
// doesn't, and a missing list equals an empty one.
it.each<[string, Partial<DiningCartLine>, Partial<DiningCartLine>, number[]]>([
  ['the same options in another order', { chooses: [large, spicy] }, { chooses: [spicy, large], quantity: 2 }, [3]],
  ['no options and no list of them', { chooses: undefined }, {}, [2]],
  ['one option more', { chooses: [large] }, { chooses: [large, spicy] }, [1, 1]],
  ['other points', {}, { priceType: 2 }, [1, 1]],
  ['another dish', {}, { menuSettingId: 8 }, [1, 1]],
])('joins equal lines of the cart only: %s', (_, first, second, expected) => {
  fill(first, second)
  expect(quantities()).toEqual(expected)
})

it('merges an edited line into an identical one, or else keeps its position', () => {
  fill({}, { chooses: [large], quantity: 2 }, { menuSettingId: 8 })
  store.replaceCartItem({ index: 1, item: line({ chooses: [spicy], quantity: 5 }) })
  expect(quantities()).toEqual([1, 5, 1])
  // The edited line now equals the one at index 0, so their quantities add up to 1 + 4 = 5 and
  // index 1 disappears.
  store.replaceCartItem({ index: 1, item: line({ quantity: 4 }) })
  expect(quantities()).toEqual([5, 1])
})

it('counts and sums the cart, and drops lines without quantity', () => {
  fill({ quantity: 2 }, { chooses: [large], unitPrice: 15 }, { menuSettingId: 8, unitPrice: 5 })
  // 2 × 12 + 15 + 5 = 44, and dish 7 counts 2 + 1 across its two lines.
  expect([store.cartTotal, store.cartItemCount(7)]).toEqual([44, 3])
  store.updateCartItem({ index: 1, quantity: 3 })
  store.updateCartItem({ index: 0, quantity: 0 })
  expect([store.cartTotal, quantities()]).toEqual([50, [3, 1]])
})
