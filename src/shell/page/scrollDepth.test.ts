/*
 * Checks which scroll depths are due for logging, including NaN, the 0/0 of a page too short to
 * scroll, which logs none.
 */
import { expect, it } from 'vitest'
import { newDepthSteps } from './scrollDepth'

it.each([
  [40, 0, [10, 20, 30, 40]],
  [30, 40, []],
  [45, 0, []],
  [60, 40, [50, 60]],
  [NaN, 0, []],
])('at %d percent, with %i logged, logs the scroll depths %j', (percent, logged, steps) => {
  expect(newDepthSteps(percent, logged)).toEqual(steps)
})
