/*
 * Checks getPosition against a mocked Capacitor plugin: a granted request returns the position and
 * stores it as GPSPosition, while a rejected one passes its error on and leaves the stored
 * position as it was.
 */
import { expect, it, vi } from 'vitest'
import { useAppStore } from '../store/appStore'
import { getPosition } from './position'

const getCurrentPosition = vi.hoisted(() => vi.fn())
vi.mock('@capacitor/geolocation', () => ({ Geolocation: { getCurrentPosition } }))

it('saves the position, and keeps it when a later request is denied', async () => {
  getCurrentPosition.mockResolvedValueOnce({ coords: { latitude: 25.03, longitude: 121.56 } })
  expect(await getPosition()).toEqual({ lat: 25.03, lon: 121.56 })
  getCurrentPosition.mockRejectedValueOnce(new Error('denied'))
  await expect(getPosition()).rejects.toThrow('denied')
  expect(useAppStore().GPSPosition).toEqual({ lat: 25.03, lon: 121.56 })
})
