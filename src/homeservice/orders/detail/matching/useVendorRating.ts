import { nextTick, ref, shallowRef } from 'vue'
import { listOf } from '@/base/data'
import { vendorEvaluations, type Evaluation, type Vendor } from '@/backend/endpoints/vendors'
import { dataOf } from '@/backend/http'
import { useLatestRequest } from '@/shell/page/useLoad'

/** Evaluations by members. */
const SourceType = 2
export const latestRatings = 10

/** The sheet with a vendor's latest ratings. It opens once they are loaded, and keeps those of the last vendor. */
export function useVendorRating() {
  const vendorRatingPopupSwitch = ref(false)
  const vendorRating = shallowRef<{ info: Vendor; list: Evaluation[] } | null>(null)
  const { send } = useLatestRequest()

  async function openVendorRatingPopup(info: Vendor) {
    if (vendorRating.value?.info.Id === info.Id) {
      vendorRatingPopupSwitch.value = true
      return
    }
    const queryParams = { Cursor: null, Limit: latestRatings, SourceType }
    await send(
      async () => listOf(dataOf(await vendorEvaluations({ authorizationSupplierId: info.Id, queryParams })).Data),
      (list) => {
        vendorRating.value = { info, list }
        // The sheet is built first, so that it takes the focus when it opens.
        void nextTick(() => (vendorRatingPopupSwitch.value = true))
      },
    )
  }

  return { vendorRatingPopupSwitch, vendorRating, openVendorRatingPopup }
}
