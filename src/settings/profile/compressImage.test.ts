/*
 * Tests the scaled sizes for several shapes and qualities, and the encoder's quality by user agent
 * and map.
 */
import { expect, it } from 'vitest'
import { limitedSize, qualityFactor } from './compressImage'

// For 4000 × 3000 at quality 2, the base is 1360 and the 4:3 shape raises it by 9.3% to 1487.
it.each([
  [4000, 3000, 0, 800, 600],
  [3000, 4000, 0, 600, 800],
  [9000, 1000, 0, 800, 89],
  [400, 300, 0, 400, 300],
  [4000, 4000, 2, 1360, 1360],
  [4000, 3000, 2, 1487, 1115],
  [4000, 2000, 2, 1666, 833],
  [4000, 4000, 3, 1640, 1640],
  [4000, 2000, 4, 1920, 960],
])('limits %i × %i at quality %i to %i × %i', (width, height, quality, ...limited) =>
  expect(Object.values(limitedSize({ width, height }, quality))).toEqual(limited),
)

it('lowers the quality on iOS, and fills gaps in a quality map', () => {
  expect(qualityFactor(0, 'Android')).toBe(0.45)
  expect(qualityFactor(0, 'Mozilla/5.0 (iPhone)')).toBeCloseTo(0.3375)
  // The map has no entry for 4, so the default map's middle value is used.
  expect(qualityFactor(4, 'Android', { 0: 0.1 })).toBe(0.55)
})
