import { reactive, ref, shallowRef } from 'vue'
import type { MenuItem } from '@/backend/endpoints/meals'
import { useOrderFoodStore } from '../orderFood'
import { cartLineOf, findDish, type DishChoice } from './menuRules'

export type DishSheet = ReturnType<typeof useDishSheet>

/** Adds dishes to the cart and edits its lines, both through the dish sheet. */
export function useDishSheet() {
  const store = useOrderFoodStore()
  const isDishOpen = ref(false)
  /** With `editedIndex` while a cart line is edited. It stays set while the sheet slides out. */
  const dish = shallowRef<{ item: MenuItem; editedIndex?: number }>()

  function openDish(item: MenuItem, editedIndex?: number) {
    dish.value = { item, editedIndex }
    isDishOpen.value = true
  }

  function editLine(index: number) {
    const line = store.cart[index]
    const item = line && findDish(store.menuData, line)
    if (item) openDish(item, index)
  }

  function saveDish(choice: DishChoice) {
    if (!isDishOpen.value) return // a second tap while the sheet slides out
    isDishOpen.value = false
    const line = cartLineOf(store.menuData, store.pointType, choice)
    const index = dish.value?.editedIndex
    if (index === undefined) store.addToCart(line)
    else store.replaceCartItem({ index, item: line })
  }

  const setDishOpen = (isOpen: boolean) => (isDishOpen.value = isOpen)

  return reactive({ dish, isDishOpen, setDishOpen, openDish, editLine, saveDish })
}
