import { watch } from 'vue'
import { listOf } from '@/base/data'
import { postalReceivedPostals } from '@/backend/endpoints/parcels'
import { dataOf } from '@/backend/http'
import { leaveQuestions } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { t } from '../texts'
import type { ParcelHandOver } from './parcelHandOver'

/**
 * Leaves the page of a locker's code once the parcel has been collected, here or by somebody at home. Returns the function
 * that reads whether it has.
 */
export function useCollection(parcel?: ParcelHandOver) {
  const page = usePageNavigation()
  const { isInFront } = usePageEvents()

  async function readIsCollected() {
    if (!parcel) return false
    const latest = dataOf(await postalReceivedPostals({ ComId: parcel.comId, Offset: 0, MaxCount: 10 }))
    return listOf(latest.Postals).some(({ PdId }) => PdId === parcel.postal.PdId)
  }
  const { data: isCollected } = useLoad(readIsCollected, false)
  watch(
    () => isCollected.value && isInFront.value, // a tapped push may have covered the page meanwhile
    (isDue) => {
      if (!isDue) return
      leaveQuestions() // such as whether to leave before the parcel is collected
      page.toastAndBack(t('SmartLockerBarcode.Collected'))
    },
  )
  return readIsCollected
}
