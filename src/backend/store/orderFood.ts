import { computed } from 'vue'
import type { Clubhouse, DiningOption, Menu } from '../endpoints/meals'
import type { Id } from '../http'
import { shared, state } from './state'

interface Choice {
  SpecSettingId: Id
  Name: string
}

/** A dish as it was chosen, and how many of it. */
export interface DiningCartLine {
  menuSettingId: Id
  menuPriceId: Id
  groupName: string
  itemName: string
  /** The names of the options, as they are shown. */
  chooseName: string
  /** In points. */
  unitPrice: number
  quantity: number
  chooses?: Choice[]
  /** 1 general points, 2 cash points */
  priceType: number
}

interface PointType {
  pt_id: Id
  pointName: string
}

/** The same for the same dish, paid with the same points, with the same options in any order. */
const identity = ({ menuSettingId, priceType, chooses = [] }: DiningCartLine) =>
  JSON.stringify([
    menuSettingId,
    priceType,
    ...chooses.map(({ SpecSettingId, Name }) => `${SpecSettingId}:${Name}`).sort(),
  ])

const sum = (lines: DiningCartLine[], valueOf: (line: DiningCartLine) => number) =>
  lines.reduce((total, line) => total + valueOf(line), 0)

/** A line like one of the cart adds its quantity to that one. */
const withLine = (cart: DiningCartLine[], added: DiningCartLine) => {
  const isSame = (line: DiningCartLine) => identity(line) === identity(added)
  if (!cart.some(isSame)) return [...cart, added]
  return cart.map((line) => (isSame(line) ? { ...line, quantity: line.quantity + added.quantity } : line))
}

const withoutLine = (cart: DiningCartLine[], index: number) => cart.filter((_, position) => position !== index)

/** An edited line takes its old place, or goes up in the line that it has become like. */
const withLineReplaced = (cart: DiningCartLine[], index: number, edited: DiningCartLine) => {
  const others = withoutLine(cart, index)
  const merged = withLine(others, edited)
  return merged.length === others.length ? merged : cart.map((line, position) => (position === index ? edited : line))
}

/** A meal order from the clubhouse while it is put together. */
export const useOrderFoodStore = shared(() => {
  const [pointType, setPointType] = state(1)
  const [pointTypes, setPointTypes] = state<PointType[]>([])
  const [cart, setCart] = state<DiningCartLine[]>([])
  const [clubhouseData, setClubhouseData] = state<Clubhouse | null>(null)
  const [menuData, setMenuData] = state<Menu | null>(null)
  const [diningOption, setDiningOption] = state<DiningOption | null>(null)
  const [selectedTabletId, setSelectedTabletId] = state<Id | null>(null)

  const removeCartItem = (index: number) => setCart(withoutLine(cart.value, index))

  function updateCartItem({ index, quantity }: { index: number; quantity: number }) {
    const line = cart.value[index]
    if (quantity <= 0) removeCartItem(index)
    else if (line) setCart(cart.value.with(index, { ...line, quantity }))
  }

  function resetState() {
    setPointType(1)
    setPointTypes([])
    setCart([])
    setClubhouseData(null)
    setMenuData(null)
    setDiningOption(null)
    setSelectedTabletId(null)
  }

  return {
    pointType,
    setPointType,
    pointTypes,
    setPointTypes,
    cart,
    cartTotal: computed(() => sum(cart.value, ({ unitPrice, quantity }) => unitPrice * quantity)),
    cartItemCount: (menuSettingId: Id) =>
      sum(
        cart.value.filter((line) => line.menuSettingId === menuSettingId),
        ({ quantity }) => quantity,
      ),
    addToCart: (line: DiningCartLine) => setCart(withLine(cart.value, line)),
    updateCartItem,
    replaceCartItem: ({ index, item }: { index: number; item: DiningCartLine }) =>
      setCart(withLineReplaced(cart.value, index, item)),
    removeCartItem,
    clearCart: () => setCart([]),
    clubhouseData,
    setClubhouseData,
    menuData,
    setMenuData,
    diningOption,
    setDiningOption,
    selectedTabletId,
    setSelectedTabletId,
    resetState,
  }
})
