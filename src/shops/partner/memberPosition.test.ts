/*
 * Tests which position the partner stores get: the phone's if it answers in time, otherwise that
 * of the household in the first community, otherwise the city centre. Fake timers make the five
 * seconds pass at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { $setLocalStorage } from '@/base/storage'
import { useAppStore } from '@/backend/store/appStore'
import { locatePhone } from '@/device/geolocation'
import { getPosition } from './memberPosition'

vi.mock('@/device/geolocation')

beforeEach(() => {
  vi.useFakeTimers()
  // A promise that never settles stands for a phone still asking for permission, so the time limit
  // wins the race.
  vi.mocked(locatePhone).mockReturnValue(new Promise(() => undefined))
  useAppStore().comInfo = [{ id: '1', community: '晴川苑' }] as never
})
afterEach(() => vi.useRealTimers())

const cityCentre = { Latitude: 25.0475613, Longitude: 121.5173399 }

// Coordinates of 0 and 0 count as not filled in, and a household of another community isn't used.
it.each([
  [[{ com_id: '1', latitude: 24.5, longitude: 120.5 }], { Latitude: 24.5, Longitude: 120.5 }],
  [[{ com_id: '1', latitude: 0, longitude: 0 }], cityCentre],
  [[{ com_id: '2', latitude: 24.5, longitude: 120.5 }], cityCentre],
  [null, cityCentre],
])('waits 5 seconds for the phone, then with the households %j takes %j', async (plist, place) => {
  $setLocalStorage('profileInfo', JSON.stringify({ plist }))
  const position = getPosition()
  // The async variant also lets pending promises go on, which the rejection and its fallback need.
  await vi.advanceTimersByTimeAsync(5000)
  expect(await position).toEqual(place)
})

it("prefers the phone's position", async () => {
  vi.mocked(locatePhone).mockResolvedValue({ lat: 25.02, lon: 121.46 })
  expect(await getPosition()).toEqual({ Latitude: 25.02, Longitude: 121.46 })
})
