import { watch } from 'vue'
import { leaveQuestions } from '@/device/dialogs/modal'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { t } from '../texts'
import type { ParcelHandOver } from './parcelHandOver'
import { readIsCollected, readUnclaimed } from './storedParcels'

/**
 * Leaves the page of a locker's code once the parcel has been collected, here or by somebody at home, or once the office has
 * taken it out.
 */
export function useCollection(parcel?: ParcelHandOver) {
  const page = usePageNavigation()
  const { isInFront } = usePageEvents()

  async function read() {
    if (!parcel) return null
    if (await readIsCollected(parcel)) return 'Collected'
    const unclaimed = await readUnclaimed(parcel.comId)
    return unclaimed.some(({ PdId, isStored }) => PdId === parcel.postal.PdId && !isStored) ? 'TakenOut' : null
  }
  const { data: outcome, readNow: readOutcome } = useLoad(read, null)
  watch(
    () => isInFront.value && outcome.value, // a tapped push may have covered the page meanwhile
    (told) => {
      if (!told) return
      leaveQuestions() // such as whether to leave before the parcel is collected
      page.toastAndBack(t(`SmartLockerBarcode.${told}`))
    },
  )
  return { readOutcome }
}
