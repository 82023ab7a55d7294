/*
 * Fills the facility store with sample state for one fixed community: the list from the endpoint
 * and, for the picked dates, a booking a few days from today.
 */
import { formatDate, startOfDay } from '@/base/dates'
import { facilitiesGetFacilitiesList } from '@/backend/endpoints/facilities'
import { listFrom } from '@/backend/http'
import { useFacilityStore } from './facilityStore'

const comId = '18030501'

export async function listedFacilities() {
  useFacilityStore().facilityData = {
    comId,
    dataList: listFrom(await facilitiesGetFacilitiesList({ com_id: comId })),
  }
}

async function pickDate(pfId: number, daysAhead: number) {
  // Awaited first, so both parts of the store are filled once the promise resolves.
  await listedFacilities()
  // With `daysAhead` 0 the date is today, with 1 tomorrow.
  const date = formatDate(startOfDay(Date.now(), daysAhead), 'YYYY-MM-DD')
  useFacilityStore().facilityReservation = { comId, pfId, date }
}

export const pickedKaraokeDate = () => pickDate(2, 1)
export const pickedBarbecueDate = () => pickDate(14, 2)
export const pickedBarbecueToday = () => pickDate(14, 0)
