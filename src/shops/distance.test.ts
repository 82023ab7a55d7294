/*
 * Checks where the two distance formats change from metres to kilometres, and the distance formula
 * along a meridian and a parallel.
 */
import { expect, it } from 'vitest'
import { distanceText, getDistance } from './distance'

it.each([
  [undefined, '?m'],
  [null, '?m'],
  [0, '0m'],
  [999.5, '1000m'],
  [1000, '1000m'],
  [1000.4, '1.0km'],
  [1500, '1.5km'],
])('a store at %d metres reads %s', (metres, text) => expect(distanceText(metres)).toBe(text))

/**
 * One degree of latitude, about 111.32 km on a sphere with the radius that `getDistance` uses.
 */
const kmPerDegree = (6378.137 * Math.PI) / 180

it.each([
  [0.3502, '350m'],
  [0.9999, '1000m'],
  [1, '1.0km'],
  [2.46, '2.5km'],
])('%d km to the north is reported as %s', (km, text) => {
  const [from, to] = [25, 25 + km / kmPerDegree].map((Latitude) => ({ Latitude, Longitude: 121.5 }))
  expect(from && to && getDistance(from, to)).toBe(text)
})

// At 60° a degree of longitude is half as long as at the equator: 0.1 × 111.32 × 0.5 ≈ 5.57 km.
it('measures eastward along the parallel', () =>
  expect(getDistance({ Latitude: 60, Longitude: 10 }, { Latitude: 60, Longitude: 10.1 })).toBe('5.6km'))
