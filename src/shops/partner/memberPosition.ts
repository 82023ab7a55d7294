import { $sleep, listOf } from '@/base/data'
import { storedProfile } from '@/backend/community/communityList'
import { useAppStore } from '@/backend/store/appStore'
import { locatePhone } from '@/device/geolocation'
import type { Place } from '../distance'

const cityCentre: Place = { Latitude: 25.0475613, Longitude: 121.5173399 }

/** The position of the member's household in the first community, or the city centre. */
function householdPosition(): Place {
  const community = useAppStore().comInfo?.[0]?.id
  const households = listOf(storedProfile()?.plist)
  const household = households.find(({ com_id }) => String(com_id) === community)
  const { latitude, longitude } = household ?? {}
  return latitude || longitude ? { Latitude: latitude ?? 0, Longitude: longitude ?? 0 } : cityCentre
}

/** The phone's own time limit doesn't run while it asks for permission. */
async function locateInTime() {
  const { lat, lon } = await Promise.race([
    locatePhone(),
    $sleep(5000).then(() => Promise.reject(new Error('Locating takes too long'))),
  ])
  return { Latitude: lat, Longitude: lon }
}

/** The member's position. It never rejects: without the phone's, it is the household's. */
export const getPosition = () => locateInTime().catch(householdPosition)
