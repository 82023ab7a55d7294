/*
 * Checks the edges of the scroll depth: 5.4 % and a page that can't scroll log nothing, while 104
 * % counts as 100 %.
 */
import { expect, it } from 'vitest'
import { depthBucket, depthLabel } from './useHomeScroll'

it.each([
  [54, 1000, false],
  [55, 1000, '6-10'],
  [110, 1000, '10-20'],
  [1040, 1000, '90-100'],
  [10, 0, false],
])('scrolling %i of %i pixels logs %s', (top, range, label) => {
  const bucket = depthBucket(top, range)
  expect(bucket > 0 && depthLabel(bucket)).toBe(label)
})
