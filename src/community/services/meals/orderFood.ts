import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import type { Clubhouse, DiningOption, Menu } from '@/backend/endpoints/meals'
import type { Id } from '@/backend/http'
import { onSignOut } from '@/backend/store/state'

interface Choice {
  SpecSettingId: Id
  Name: string
}

/** A cart line: a dish with its options and quantity. */
export interface DiningCartLine {
  menuSettingId: Id
  menuPriceId: Id
  groupName: string
  itemName: string
  /** The option names, for display. */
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

/** A key that is equal for the same dish, kind of points and options (in any order). */
const identity = ({ menuSettingId, priceType, chooses = [] }: DiningCartLine) =>
  JSON.stringify([
    menuSettingId,
    priceType,
    ...chooses.map(({ SpecSettingId, Name }) => `${SpecSettingId}:${Name}`).sort(),
  ])

const sum = (lines: DiningCartLine[], valueOf: (line: DiningCartLine) => number) =>
  lines.reduce((total, line) => total + valueOf(line), 0)

/** Adds a line, or adds its quantity to an identical one. */
const withLine = (cart: DiningCartLine[], added: DiningCartLine) => {
  const isSame = (line: DiningCartLine) => identity(line) === identity(added)
  if (!cart.some(isSame)) return [...cart, added]
  return cart.map((line) => (isSame(line) ? { ...line, quantity: line.quantity + added.quantity } : line))
}

const withoutLine = (cart: DiningCartLine[], index: number) => cart.filter((_, position) => position !== index)

/** Replaces an edited line, or merges it into another line that is now identical. */
const withLineReplaced = (cart: DiningCartLine[], index: number, edited: DiningCartLine) => {
  const others = withoutLine(cart, index)
  const merged = withLine(others, edited)
  return merged.length === others.length ? merged : cart.map((line, position) => (position === index ? edited : line))
}

/** The clubhouse meal order under way. */
export const useOrderFoodStore = defineStore('orderFood', () => {
  /** The community of the order under way; empty until its menu has loaded. */
  const comId = ref('')
  const step = ref<'menu' | 'checkout'>('menu')
  const isSupplementChecked = ref(false)
  const pointType = ref(1)
  const pointTypes = ref<PointType[]>([])
  const cart = ref<DiningCartLine[]>([])
  const clubhouseData = ref<Clubhouse | null>(null)
  const menuData = ref<Menu | null>(null)
  const diningOption = ref<DiningOption | null>(null)
  const selectedTabletId = ref<Id | null>(null)

  const removeCartItem = (index: number) => (cart.value = withoutLine(cart.value, index))

  function updateCartItem({ index, quantity }: { index: number; quantity: number }) {
    const line = cart.value[index]
    if (quantity <= 0) removeCartItem(index)
    else if (line) cart.value = cart.value.map((other) => (other === line ? { ...line, quantity } : other))
  }

  function resetState() {
    comId.value = ''
    step.value = 'menu'
    isSupplementChecked.value = false
    pointType.value = 1
    pointTypes.value = []
    cart.value = []
    clubhouseData.value = null
    menuData.value = null
    diningOption.value = null
    selectedTabletId.value = null
  }
  onSignOut(resetState)

  return {
    comId,
    step,
    isSupplementChecked,
    pointType,
    pointTypes,
    cart,
    cartTotal: computed(() => sum(cart.value, ({ unitPrice, quantity }) => unitPrice * quantity)),
    cartItemCount: (menuSettingId: Id) =>
      sum(
        cart.value.filter((line) => String(line.menuSettingId) === String(menuSettingId)),
        ({ quantity }) => quantity,
      ),
    addToCart: (line: DiningCartLine) => (cart.value = withLine(cart.value, line)),
    updateCartItem,
    replaceCartItem: ({ index, item }: { index: number; item: DiningCartLine }) =>
      (cart.value = withLineReplaced(cart.value, index, item)),
    removeCartItem,
    clubhouseData,
    menuData,
    diningOption,
    selectedTabletId,
    resetState,
  }
})
