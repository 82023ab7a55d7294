import { listOf } from '@/base/data'
import { mainGetGroupDetailByHasPromotionTag, promotionGetPromotionDataByServiceId } from '@/backend/endpoints/services'
import { dataOf, requireSuccess } from '@/backend/http'
import { cartPieces, promotionDiscounts, sum } from '../../order/money'
import { emptySelection, pricedItems, variantProduct, withoutSurcharges } from '../../order/selection'
import type { Checkout } from '../checkoutState'

// Bring the draft up to date after the server refused it as outdated. Lines and totals follow by themselves.

/** Surcharges aren't among a service's options, and stay. An item or SKU that is no longer sold loses its quantity. */
async function reloadItems({ serviceId, categories }: Checkout) {
  const current = pricedItems(emptySelection(dataOf(await mainGetGroupDetailByHasPromotionTag({ id: serviceId }))))
  for (const item of pricedItems(withoutSurcharges(categories))) {
    const loaded = current.find(({ price_id }) => String(price_id) === String(item.price_id))
    const counts = new Map(item.ProductInfo?.Skus.map(({ SkuId, num }) => [SkuId, num]))
    for (const sku of loaded?.ProductInfo?.Skus ?? []) sku.num = counts.get(sku.SkuId) ?? 0
    const skus = loaded && variantProduct(loaded)?.Skus
    const num = skus ? sum(skus.map((sku) => sku.num ?? 0)) : item.num
    Object.assign(item, loaded, { num: loaded ? num : 0 })
  }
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
