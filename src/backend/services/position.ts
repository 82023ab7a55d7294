import { locatePhone } from '@/device/geolocation'
import { regionsGetCityByCoordinate } from '../endpoints/cities'
import { dataOf } from '../http'
import { useAppStore } from '../store/appStore'

/** Where the phone is, which the store keeps too. Fails when the person or the phone doesn't tell. */
export async function getPosition() {
  const position = await locatePhone()
  useAppStore().setGPSPosition(position)
  return position
}

export const getCityByCoordinate = async (lat: number, lng: number) =>
  dataOf(await regionsGetCityByCoordinate({ lat, lng }))
