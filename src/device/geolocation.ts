import { Geolocation } from '@capacitor/geolocation'
import { isNative } from './platform'

/** False only in a browser without the Geolocation API. */
export const hasGeolocation = () => isNative || 'geolocation' in navigator

/** Rejects if the location is denied, unavailable or times out. */
export async function locatePhone() {
  const { coords } = await Geolocation.getCurrentPosition({
    enableHighAccuracy: true,
    maximumAge: 10_000,
    timeout: 5_000,
  })
  return { lat: coords.latitude, lon: coords.longitude }
}
