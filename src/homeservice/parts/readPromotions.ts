import { listOf } from '@/base/data'
import { promotionGetPromotionDataByServiceId } from '@/backend/endpoints/services'
import { errorCode, type Id } from '@/backend/http'
import type { Promotion } from '@/backend/records/services'

const noPromotions = 400002

/** Rejects if the host can't say whether a service has any. */
export async function readPromotions(service_id: Id): Promise<Promotion[]> {
  try {
    return listOf((await promotionGetPromotionDataByServiceId({ service_id })).Data?.PromotionDataList)
  } catch (error) {
    if (errorCode(error) === noPromotions) return []
    throw error
  }
}
