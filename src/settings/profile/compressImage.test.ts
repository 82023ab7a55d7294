import { expect, it } from 'vitest'
import { limitedSize } from './compressImage'

it.each([
  [4000, 3000, 800, 600],
  [3000, 4000, 600, 800],
  [9000, 1000, 800, 89],
  [9000, 1, 800, 1],
  [400, 300, 400, 300],
])('limits %i × %i to %i × %i', (width, height, ...limited) =>
  expect(Object.values(limitedSize({ width, height }))).toEqual(limited),
)
