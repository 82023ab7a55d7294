import { listOf } from '@/base/data'
import { mainGetGroupDetailByHasPromotionTag, promotionGetPromotionDataByServiceId } from '@/backend/endpoints/services'
import { dataOf, requireSuccess } from '@/backend/http'
import type { Promotion } from '@/backend/records/services'
import { cartPieces, promotionDiscounts, sum } from '../../parts/money'
import {
  emptySelection,
  isPriced,
  pricedItems,
  variantProduct,
  withoutSurcharges,
  type Item,
} from '../../parts/selection'
import { canUsePromotion } from '../../options/optionRules'
import type { Checkout } from '../checkoutState'

// Bring the draft up to date after the server refused it as outdated. Lines and totals follow by themselves.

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

const reloadItems = async (checkout: Checkout) => replaceItems(checkout, await loadItems(checkout))

async function reloadPromotions({ serviceId, introData }: Checkout) {
  if (!canUsePromotion(introData)) return []
  const answer = await promotionGetPromotionDataByServiceId({ service_id: serviceId })
  return listOf(requireSuccess(answer)?.PromotionDataList)
}

export async function refreshPromotionsAfterExpiry(checkout: Checkout) {
  const [promotions] = await Promise.all([reloadPromotions(checkout), reloadItems(checkout)])
  checkout.introData.has_promotion = promotions.length > 0
  recountPromotions(checkout, promotions)
}

function recountPromotions(
  { orderData: { optionData } }: Checkout,
  promotions: Promotion[] = listOf(optionData?.selectedPromotionData),
) {
  if (optionData) optionData.selectedPromotionData = promotionDiscounts(promotions, cartPieces(optionData.category))
}

export async function refreshSkusAfterChange(checkout: Checkout) {
  await reloadItems(checkout)
  recountPromotions(checkout)
}

/**
 * The server refuses an outdated product by its version. Other items have none, and would be charged at a price that
 * the buyer hasn't seen. Resolves to whether one has changed; then the order shows it.
 */
export async function refreshChangedPrices(checkout: Checkout) {
  const loaded = await loadItems(checkout)
  const chosen = pricedItems(withoutSurcharges(checkout.categories)).filter((item) => !item.ProductInfo && item.num > 0)
  if (chosen.every((item) => findSame(loaded, item)?.price === item.price)) return false
  replaceItems(checkout, loaded)
  recountPromotions(checkout)
  return true
}
