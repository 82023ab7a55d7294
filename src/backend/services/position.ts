import { locatePhone } from '@/device/geolocation'
import { regionsGetCityByCoordinate } from '../endpoints/cities'
import { dataOf } from '../http'
import { useAppStore } from '../store/appStore'

/** Gets the device's position and saves it in the store. Rejects if it is denied or unavailable. */
export async function getPosition() {
  const position = await locatePhone()
  useAppStore().GPSPosition = position
  return position
}

export const getCityByCoordinate = async (lat: number, lng: number) =>
  dataOf(await regionsGetCityByCoordinate({ lat, lng }))
