import { listOf } from '@/base/data'
import { mainGetGroupDetailByHasPromotionTag, promotionGetPromotionDataByServiceId } from '@/backend/endpoints/services'
import { dataOf, requireSuccess } from '@/backend/http'
import { cartPieces, promotionDiscounts, sum } from '../../order/money'
import {
  emptySelection,
  isPriced,
  pricedItems,
  variantProduct,
  withoutSurcharges,
  type Item,
} from '../../order/selection'
import type { Checkout } from '../checkoutState'

// Bring the draft up to date after the server refused it as outdated. Lines and totals follow by themselves.

/** The current record of an item, with the quantities that were chosen. A SKU that is no longer sold loses its own. */
function updated(item: Item, current: Item) {
  const counts = new Map(item.ProductInfo?.Skus.map(({ SkuId, num }) => [SkuId, num]))
  for (const sku of current.ProductInfo?.Skus ?? []) sku.num = counts.get(sku.SkuId) ?? 0
  const skus = variantProduct(current)?.Skus
  return { ...current, num: skus ? sum(skus.map(({ num = 0 }) => num)) : item.num }
}

/** Items that are no longer sold leave the order. Surcharges aren't among a service's options, and stay. */
async function reloadItems({ serviceId, categories }: Checkout) {
  const loaded = pricedItems(emptySelection(dataOf(await mainGetGroupDetailByHasPromotionTag({ id: serviceId }))))
  for (const category of withoutSurcharges(categories).filter(isPriced))
    category.price_option = category.price_option.flatMap((item) => {
      const current = loaded.find(({ price_id }) => String(price_id) === String(item.price_id))
      return current ? updated(item, current) : []
    })
}

async function reloadPromotions({ serviceId, isQuotationMode }: Checkout) {
  if (isQuotationMode) return []
  const answer = await promotionGetPromotionDataByServiceId({ service_id: serviceId })
  return listOf(requireSuccess(answer)?.PromotionDataList)
}

export async function refreshPromotionsAfterExpiry(checkout: Checkout) {
  const [promotions] = await Promise.all([reloadPromotions(checkout), reloadItems(checkout)])
  const { introData, orderData, categories } = checkout
  introData.has_promotion = promotions.length > 0
  if (orderData.optionData)
    orderData.optionData.selectedPromotionData = promotionDiscounts(promotions, cartPieces(categories))
}

export async function refreshSkusAfterChange(checkout: Checkout) {
  await reloadItems(checkout)
  const { optionData } = checkout.orderData
  if (optionData?.selectedPromotionData)
    optionData.selectedPromotionData = promotionDiscounts(
      optionData.selectedPromotionData,
      cartPieces(optionData.category),
    )
}
