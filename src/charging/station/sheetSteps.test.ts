/*
 * Pins the threshold, where 20 px stays and 21 moves, the single step per drag, and both ends.
 */
import { expect, it } from 'vitest'
import { stepAfterDrag, type SheetStep } from './sheetSteps'

it.each<[SheetStep, number, SheetStep]>([
  [1, 20, 1],
  [1, 21, 2],
  [1, 900, 2],
  [3, 200, 3],
  [2, -21, 1],
  [1, -200, 1],
])('a sheet at step %i that is dragged by %i px goes to step %i', (step, travel, expected) => {
  expect(stepAfterDrag(step, travel)).toBe(expected)
})
