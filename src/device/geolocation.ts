import { Geolocation } from '@capacitor/geolocation'

/** Fails when the person or the phone doesn't tell where it is, or not in time. */
export async function locatePhone() {
  const { coords } = await Geolocation.getCurrentPosition({
    enableHighAccuracy: true,
    maximumAge: 10_000,
    timeout: 5_000,
  })
  return { lat: coords.latitude, lon: coords.longitude }
}
