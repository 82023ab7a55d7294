import { parseDate } from '@/base/dates'
import { facilitiesGetFacilitiesList } from '@/backend/endpoints/facilities'
import { listFrom } from '@/backend/http'
import { useFacilityStore } from './facilityStore'

const comId = '18030501'

export async function listedFacilities() {
  useFacilityStore().setFacilityData({
    comId,
    dataList: listFrom(await facilitiesGetFacilitiesList({ com_id: comId })),
  })
}

export async function pickedKaraokeDate() {
  await listedFacilities()
  const date = parseDate(Date.now()).add(1, 'day').format('YYYY-MM-DD')
  useFacilityStore().setFacilityReservation({ comId, pfId: 2, date })
}
