import { listOf, sum } from '@/base/data'
import { mainGetGroupDetailByHasPromotionTag } from '@/backend/endpoints/services'
import { dataOf } from '@/backend/http'
import { readSurcharges } from '../../contact/readSurcharges'
import { cartPieces, promotionDiscounts } from '../../parts/money'
import { readPromotions } from '../../parts/readPromotions'
import {
  emptySelection,
  isPriced,
  pricedItems,
  variantProduct,
  withoutSurcharges,
  type Item,
} from '../../parts/selection'
import type { Checkout } from '../checkoutState'
import { loadHouseholds, loadPickupFee } from '../formLoads'

// Bring the draft up to date with the host. Lines and totals follow by themselves.

/** The current record of an item, with the quantities that were chosen. A SKU that is no longer sold loses its own. */
function updated(item: Item, current: Item) {
  const counts = new Map(item.ProductInfo?.Skus.map(({ SkuId, num }) => [SkuId, num]))
  for (const sku of current.ProductInfo?.Skus ?? []) sku.num = counts.get(sku.SkuId) ?? 0
  const skus = variantProduct(current)?.Skus
  return { ...current, num: skus ? sum(skus.map(({ num = 0 }) => num)) : item.num }
}

const loadItems = async ({ serviceId }: Checkout) =>
  pricedItems(emptySelection(dataOf(await mainGetGroupDetailByHasPromotionTag({ id: serviceId }))))

const findSame = (items: Item[], item: Item) => items.find(({ price_id }) => String(price_id) === String(item.price_id))

/** Items that are no longer sold leave the order. Surcharges aren't among a service's options, and stay. */
function replaceItems({ categories }: Checkout, loaded: Item[]) {
  for (const category of withoutSurcharges(categories).filter(isPriced))
    category.price_option = category.price_option.flatMap((item) => {
      const current = findSame(loaded, item)
      return current ? updated(item, current) : []
    })
}

/** Also when the service had none before: one may have begun. */
async function loadPromotions({ serviceId, isQuotationMode, carrier }: Checkout) {
  return isQuotationMode || carrier === 'TCatLogistic' ? [] : readPromotions(serviceId)
}

export async function refreshCart(checkout: Checkout) {
  const [items, promotions] = await Promise.all([loadItems(checkout), loadPromotions(checkout)])
  const { introData, orderData } = checkout
  replaceItems(checkout, items)
  introData.has_promotion = promotions.length > 0
  if (!orderData.optionData) return
  orderData.optionData.selectedPromotionData = promotionDiscounts(promotions, cartPieces(orderData.optionData.category))
}

/** Of a parcel to an island or a remote area. */
async function refreshSurcharges({ carrier, serviceId, orderData, categories }: Checkout) {
  const [recipient] = listOf(orderData.order_contacts)
  if (!carrier || !recipient || !orderData.optionData) return
  const ordered = withoutSurcharges(categories)
  const answer = await readSurcharges(serviceId, carrier, recipient.post_id, ordered)
  if (answer !== 'notSent') orderData.optionData.category = [...ordered, ...answer.surcharges.categories]
}

/** Everything that the total depends on. Rejects if the host doesn't tell: it might charge more than the buyer saw. */
export async function refreshTotal(checkout: Checkout) {
  checkout.discounts.recheck() // a new total does so again
  await Promise.all([refreshCart(checkout), loadPickupFee(checkout), loadHouseholds(checkout)])
  await refreshSurcharges(checkout)
  await checkout.discounts.settled()
}
