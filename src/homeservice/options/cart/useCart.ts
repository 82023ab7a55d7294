/*
 * Keeps the shopping cart of a booking and the product sheet through which lines are added or
 * edited. The counts live in the categories' items and SKUs, not here: `addPieces` changes them in
 * place, and lines, promotions and totals are computed again from them. Opening the sheet sets its
 * subject, picks and quantity, the sheet prices that choice as if it were in the cart, and
 * confirming writes it back.
 */
import { computed, reactive, ref, shallowRef, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import type { Promotion, Service } from '@/backend/records/services'
import { $confirm } from '@/shell/dialogs/dialogs'
import { reportAll } from '@/shell/reports'
import { showToptip } from '@/ui/topTip'
import { cartPieces, discountPerPiece, orderTotals, piecesOf, promotionDiscounts } from '../../parts/money'
import { cartLines, variantProduct, type CartLine, type Category, type Item } from '../../parts/selection'
import { minimumSpend } from '../optionRules'
import { t } from '../texts'
import { addPieces, pickedSku, picksOf, roomFor, type Picks } from './cartRules'

interface Source {
  service: Readonly<Ref<Service | null>>
  categories: Readonly<Ref<Category[]>>
  promotions: Readonly<Ref<Promotion[]>>
}

const showLimit = () => void showToptip(t('ServiceOption.ExceedPriceItemMaximum'))

/** The cart's lines and sums, and the product sheet that adds or edits a line. */
export function useCart({ service, categories, promotions }: Source) {
  const isOpen = ref(false)
  /** An item has been added or updated during this visit. */
  const everClickAddButLeave = ref(false)
  const lines = computed(() => cartLines(categories.value))
  const selectedPromotionData = computed(() => promotionDiscounts(promotions.value, cartPieces(categories.value)))
  const totals = computed(() => orderTotals(categories.value, selectedPromotionData.value))
  /** What is missing to the minimum spend. */
  const difference = computed(() => {
    const minimum = minimumSpend(service.value)
    // A minimum of 1000 with a total of 700 leaves 300. No minimum, or one already met, gives 0.
    return minimum ? Math.max(minimum - totals.value.priceTotal, 0) : 0
  })

  const logTap = (...names: string[]) =>
    void $firebaseLogEvent(
      '預約流程頁面',
      ['button', ...names, service.value?.service_title, service.value?.service_id].join('_'),
    )

  function open() {
    logTap('購物清單')
    isOpen.value = true
  }

  /** A plus that the category's maximum forbids shows a message. */
  function canStep(by: number, roomInCategory: number) {
    // Removing is always possible. Without a category maximum the room is `Infinity`, so adding is
    // too.
    const isPossible = by < 0 || roomInCategory >= 1
    if (!isPossible) showLimit()
    return isPossible
  }

  async function askToRemove(line: CartLine) {
    const question = { confirmTitle: '', confirmText: t('ServiceOption.DeleteShoppingCartItemConfirmText') }
    const isRemoved = await $confirm(question)
    // The number is read after the answer and added as a negative, which brings the line to zero.
    // A line with a SKU counts there, any other on the item.
    if (isRemoved) addPieces(line, -((line.sku ?? line.item).num ?? 0))
    return isRemoved
  }

  // The product sheet

  const isSheetOpen = ref(false)
  /** Stays set while the sheet slides out. */
  const subject = shallowRef<{ category: Category; item: Item; edited?: CartLine }>()
  const picks = ref<Picks>({})
  const skuNum = ref(1)

  function clickSelectProduct(category: Category, item: Item, edited?: CartLine) {
    const room = roomFor(category, item, edited).total
    // The sheet doesn't open when not even one piece fits. An edited line's own pieces count as
    // room.
    if (room < 1) return showLimit()
    subject.value = { category, item, edited }
    picks.value = picksOf(edited?.sku)
    skuNum.value = Math.min(edited?.count ?? 1, room)
    logTap('選購品項', item.price_name)
    isSheetOpen.value = true
  }

  /** The product in the sheet, priced at the tier that the cart will reach with it. */
  function describeProduct() {
    if (!subject.value) return undefined
    const { category, item, edited } = subject.value
    const sku = pickedSku(item, picks.value)
    // Only the difference is added, because the cart still holds the edited line. Changing 3
    // pieces to 4 adds 1, so promotions see 4 and not 7.
    const pieces = [...cartPieces(categories.value), piecesOf(item, skuNum.value - (edited?.count ?? 0))]
    const discount = discountPerPiece(item, promotionDiscounts(promotions.value, pieces))
    // A product with variants has no price until the picks match a SKU. The amount then stays
    // undefined, which blocks confirming.
    const price = variantProduct(item) ? sku?.Price : item.price
    const amount = price === undefined ? undefined : (price - discount) * skuNum.value
    return { item, edited, sku, discount, amount, room: roomFor(category, item, edited) }
  }
  // Once the sheet is confirmed the cart holds its pieces, and they must not be counted again.
  const product = computed<ReturnType<typeof describeProduct>>((last) => (isSheetOpen.value ? describeProduct() : last))

  function confirmSelectProduct() {
    // The second tap of a double tap finds the sheet closed and adds nothing.
    if (!isSheetOpen.value || product.value?.amount === undefined) return
    const { item, sku, edited, amount } = product.value
    isSheetOpen.value = false
    everClickAddButLeave.value = true
    // The old pieces go first, since the new SKU may differ. Moving 2 pieces to a SKU that has 1
    // leaves 0 and 3; with the same SKU only the new quantity remains.
    if (edited) addPieces(edited, -edited.count)
    addPieces({ item, sku }, skuNum.value)
    // An edit is not a new addition, so it isn't logged or reported as one.
    if (edited) return
    logTap('新增至購物清單', item.price_name)
    reportAll('addedToCart', {
      serviceId: String(service.value?.service_id),
      serviceName: service.value?.service_title ?? '',
      itemName: item.price_name,
      itemId: String(item.price_id),
      amount: skuNum.value,
      price: amount,
    })
  }

  // `reactive` unwraps the refs, so callers read `cart.sheet.isOpen` without `.value`.
  // Destructuring the result would cut plain values such as `isOpen` off from later changes.
  return reactive({
    isOpen,
    open,
    everClickAddButLeave,
    lines,
    selectedPromotionData,
    totals,
    difference,
    discountOf: (item: Item) => discountPerPiece(item, selectedPromotionData.value),
    canStepLine: ({ category, item }: CartLine, by: number) => canStep(by, roomFor(category, item).inCategory),
    // `addPieces` expects a difference: going from 3 to 5 adds 2.
    setCount: (line: CartLine, count: number) => addPieces(line, count - line.count),
    askToRemove,
    clickSelectProduct,
    sheet: {
      isOpen: isSheetOpen,
      product,
      picks,
      skuNum,
      pick: (variantId: number, optionId: number) => void (picks.value[variantId] = optionId),
      // The room leaves out the edited line but not the quantity in the sheet, so that is
      // subtracted: room 2 with 2 chosen leaves 0 and a plus is refused.
      canStep: (by: number) => canStep(by, (product.value?.room.inCategory ?? 0) - skuNum.value),
      // Cuts a typed number to the tighter of the item's and the category's room.
      setQuantity: (count: number) => void (skuNum.value = Math.min(count, product.value?.room.total ?? 1)),
      confirm: confirmSelectProduct,
    },
  })
}

export type Cart = ReturnType<typeof useCart>
