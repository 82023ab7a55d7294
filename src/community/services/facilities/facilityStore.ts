import type { FacilityEntry } from '@/backend/endpoints/facilities'
import type { Id } from '@/backend/http'
import { memberState, shared } from '@/backend/store/state'

/** What the facility list hands to the detail page, and the detail page to the reservation page. */
export const useFacilityStore = shared(() => {
  const [facilityData, setFacilityData] = memberState<{ comId: string; dataList: FacilityEntry[] } | null>(null)
  const [facilityReservation, setFacilityReservation] = memberState<{ comId: string; pfId: Id; date: string } | null>(
    null,
  )

  const findFacility = (id?: Id) => facilityData.value?.dataList.find(({ pf_id }) => String(pf_id) === String(id))

  return {
    facilityData,
    setFacilityData,
    findFacility,
    facilityReservation,
    setFacilityReservation,
  }
})
