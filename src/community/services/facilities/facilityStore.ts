import type { FacilityEntry } from '@/backend/endpoints/facilities'
import type { Id } from '@/backend/http'
import { memberState, merging, shared } from '@/backend/store/state'

interface Facility {
  comId: string | null
  pfId: Id | null
}

interface FacilityData extends Facility {
  /** The list's tab for the facility's type. */
  typeData: { id: Id | null; name: string; dataList: (FacilityEntry & { favor: boolean })[] } | null
}

const noFacility = { comId: null, pfId: null }

/**
 * What the facility list hands to the detail page, and the detail page to the reservation page.
 * @public
 */
export const useFacilityStore = shared(() => {
  const [facilityData, setFacilityData] = merging(memberState<FacilityData>({ ...noFacility, typeData: null }))
  const [facilityReservation, setFacilityReservation] = merging(
    memberState<Facility & { date: string | null }>({ ...noFacility, date: null }),
  )

  function setFacilityFavor({ index, favor }: { index: number; favor: boolean }) {
    const facility = facilityData.value.typeData?.dataList[index]
    if (facility) facility.favor = favor
  }

  return { facilityData, setFacilityData, setFacilityFavor, facilityReservation, setFacilityReservation }
})
