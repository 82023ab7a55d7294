import { Geolocation } from '@capacitor/geolocation'

type Place = { outcome: 'found'; lat: number; lon: number } | { outcome: 'denied' | 'unavailable' }

/** A browser's code for a refusal, then those of the phones. */
const refusals: unknown[] = [1, 'OS-PLUG-GLOC-0003', 'OS-PLUG-GLOC-0008', 'OS-PLUG-GLOC-0009']

const isRefusal = (error: unknown) =>
  typeof error === 'object' && error !== null && 'code' in error && refusals.includes(error.code)

export async function getPosition(): Promise<Place> {
  try {
    const { coords } = await Geolocation.getCurrentPosition({
      enableHighAccuracy: true,
      maximumAge: 10_000,
      timeout: 5_000,
    })
    return { outcome: 'found', lat: coords.latitude, lon: coords.longitude }
  } catch (error) {
    return { outcome: isRefusal(error) ? 'denied' : 'unavailable' }
  }
}
