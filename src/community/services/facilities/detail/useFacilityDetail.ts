import { ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useFacilityStore } from '../facilityStore'
import { favoriteIds, setFacilityFavor } from '../favorites'
import { pickBookingDate } from '../pickBookingDate'
import { t } from '../texts'

export function useFacilityDetail(pfId: string) {
  const page = usePageNavigation()
  const store = useFacilityStore()
  const { comId = '', dataList = [] } = store.facilityData ?? {}
  const facility = store.findFacility(pfId)
  const similar = dataList.filter((other) => other !== facility && other.pf_type === facility?.pf_type)
  const isFavorite = ref(false)

  usePageEvents({
    pageBeforeIn() {
      if (!facility) return page.back()
      void $firebaseSetCurrentScreen('facilityDetail')
      isFavorite.value = favoriteIds().includes(pfId)
      store.setFacilityData({ comId, dataList }) // a page above this one may have shown another community
    },
  })

  function toggleFacilityFavor() {
    isFavorite.value = !isFavorite.value
    setFacilityFavor(pfId, isFavorite.value)
    $showToast(t(isFavorite.value ? 'FacilityDetail.AlreadyAddToCommonUse' : 'FacilityDetail.CancelAddToCommonUse'))
  }

  const { run: handleGoFacilityReservation } = useAction(async () => {
    if (!facility || facility.res_rule === 0) return
    void $firebaseLogEvent('reservation', 'reservation_我要預約')
    const date = await pickBookingDate(facility)
    if (!date) return
    return () => {
      store.setFacilityReservation({ comId, pfId: facility.pf_id, date })
      page.open('facilityReservation', { comId, pfId })
    }
  })

  return { facility, similar, isFavorite, toggleFacilityFavor, handleGoFacilityReservation }
}
