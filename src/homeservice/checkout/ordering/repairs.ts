import { listOf } from '@/base/data'
import { mainGetGroupDetailByHasPromotionTag, promotionGetPromotionDataByServiceId } from '@/backend/endpoints/services'
import { dataOf, requireSuccess } from '@/backend/http'
import { cartPieces, promotionDiscounts, sum } from '../../order/money'
import { emptySelection, pricedItems, variantProduct, withoutSurcharges } from '../../order/selection'
import type { Checkout } from '../checkoutState'

// Bring the draft up to date after the server refused it as outdated. Lines and totals follow by themselves.

/** Each item of the draft with its current record. Surcharges aren't among a service's options. */
async function reloadItems({ serviceId, categories }: Checkout) {
  const current = pricedItems(emptySelection(dataOf(await mainGetGroupDetailByHasPromotionTag({ id: serviceId }))))
  return pricedItems(withoutSurcharges(categories)).flatMap((item) => {
    const loaded = current.find(({ price_id }) => String(price_id) === String(item.price_id))
    return loaded ? [{ item, loaded }] : []
  })
}

async function reloadPromotions({ serviceId, isQuotationMode }: Checkout) {
  if (isQuotationMode) return []
  const answer = await promotionGetPromotionDataByServiceId({ service_id: serviceId })
  return listOf(requireSuccess(answer)?.PromotionDataList)
}

export async function refreshPromotionsAfterExpiry(checkout: Checkout) {
  const [items, promotions] = await Promise.all([reloadItems(checkout), reloadPromotions(checkout)])
  for (const { item, loaded } of items) {
    item.promotion_list = loaded.promotion_list
    item.promotion_data = loaded.promotion_data
  }
  const { introData, orderData, categories } = checkout
  introData.has_promotion = promotions.length > 0
  if (orderData.optionData)
    orderData.optionData.selectedPromotionData = promotionDiscounts(promotions, cartPieces(categories))
}

export async function refreshSkusAfterChange(checkout: Checkout) {
  for (const { item, loaded } of await reloadItems(checkout)) {
    if (!item.ProductInfo || !item.num) continue
    const counts = new Map(item.ProductInfo.Skus.map(({ SkuId, num }) => [SkuId, num]))
    for (const sku of loaded.ProductInfo?.Skus ?? []) sku.num = counts.get(sku.SkuId) ?? 0
    item.ProductInfo = loaded.ProductInfo
    // A chosen SKU may be gone.
    const skus = variantProduct(item)?.Skus
    if (skus) item.num = sum(skus.map(({ num = 0 }) => num))
  }
  const { optionData } = checkout.orderData
  if (optionData?.selectedPromotionData)
    optionData.selectedPromotionData = promotionDiscounts(
      optionData.selectedPromotionData,
      cartPieces(optionData.category),
    )
}
