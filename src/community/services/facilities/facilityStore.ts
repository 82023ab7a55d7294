import { defineStore } from 'pinia'
import type { FacilityEntry } from '@/backend/endpoints/facilities'
import type { Id } from '@/backend/http'
import { memberRef } from '@/backend/store/state'

/** What the facility list hands to the detail page, and the detail page to the reservation page. */
export const useFacilityStore = defineStore('facility', () => {
  const facilityData = memberRef<{ comId: string; dataList: FacilityEntry[] } | null>(null)
  const facilityReservation = memberRef<{ comId: string; pfId: Id; date: string } | null>(null)

  const findFacility = (id?: Id) => facilityData.value?.dataList.find(({ pf_id }) => String(pf_id) === String(id))

  return {
    facilityData,
    findFacility,
    facilityReservation,
  }
})
