/*
 * Runs the page of one facility, which it finds by id in the list held by the store. Entering
 * writes the community and list back to the store, and a reload replaces both the local and the
 * stored list. Booking picks a date, stores it and then opens the reservation page.
 */
import { computed, ref, shallowRef } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { facilitiesGetFacilitiesList } from '@/backend/endpoints/facilities'
import { listFrom } from '@/backend/http'
import { $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { onReloadPages, useLatestRequest } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useFacilityStore } from '../facilityStore'
import { favoriteIds, favoritesFirst, setFacilityFavor } from '../favorites'
import { pickBookingDate } from '../pickBookingDate'
import { t } from '../texts'

export function useFacilityDetail(pfId: string) {
  const page = usePageNavigation()
  const store = useFacilityStore()
  // Read once at setup, so later changes to the store don't reach this page. With an empty store
  // no facility is found, and `pageBeforeIn` goes back.
  const { comId = '', dataList = [] } = store.facilityData ?? {}
  const facilities = shallowRef(dataList)
  // Compared as text, because `pfId` is a string and `pf_id` needn't be.
  const facility = computed(() => facilities.value.find(({ pf_id }) => String(pf_id) === pfId))
  const similar = computed(() =>
    facilities.value.filter((other) => other !== facility.value && other.pf_type === facility.value?.pf_type),
  )
  const isFavorite = ref(false)

  const { sendQuietly } = useLatestRequest()
  onReloadPages(() =>
    sendQuietly(
      () => facilitiesGetFacilitiesList({ com_id: comId }).then(listFrom),
      (current) => {
        // If the facility has left the list, the page goes back before the new list is kept, so
        // neither the local nor the stored list changes.
        if (!current.some(({ pf_id }) => String(pf_id) === pfId))
          return page.toastAndBack(t('FacilityReservation.NotOffered'))
        facilities.value = favoritesFirst(current, favoriteIds())
        store.facilityData = { comId, dataList: facilities.value }
      },
    ),
  )

  usePageEvents({
    pageBeforeIn() {
      if (!facility.value) return page.back()
      void $firebaseSetCurrentScreen('facilityDetail')
      isFavorite.value = favoriteIds().includes(pfId)
      store.facilityData = { comId, dataList: facilities.value } // a page above this one may have shown another community
    },
  })

  function toggleFacilityFavor() {
    isFavorite.value = !isFavorite.value
    // Needs the flipped value, so the flip has to come first; the toast depends on it as well.
    setFacilityFavor(pfId, isFavorite.value)
    $showToast(t(isFavorite.value ? 'FacilityDetail.AlreadyAddToCommonUse' : 'FacilityDetail.CancelAddToCommonUse'))
  }

  const { run: handleGoFacilityReservation } = useAction(async () => {
    const chosen = facility.value
    // A facility with `res_rule` 0 never gets as far as the date picker.
    if (!chosen || chosen.res_rule === 0) return
    void $firebaseLogEvent('reservation', 'reservation_我要預約')
    const date = await pickBookingDate(chosen)
    if (!date) return
    return () => {
      // Stored before the page opens, so that the reservation page finds the date there.
      store.facilityReservation = { comId, pfId: chosen.pf_id, date }
      page.open('facilityReservation', { comId, pfId })
    }
  })

  return { facility, similar, isFavorite, toggleFacilityFavor, handleGoFacilityReservation }
}
