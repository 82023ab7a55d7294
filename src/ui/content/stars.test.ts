/*
 * Checks how scores become full, half and empty stars.
 */
import { expect, it } from 'vitest'
import { calculateStarsAmount } from './stars'

// 4.74 rounds to 47 tenths, 4.75 to 48, which fills the fifth star.
it.each([
  [0, [0, 0, 5]],
  [4.3, [4, 0, 1]],
  [4.4, [4, 1, 0]],
  [4.74, [4, 1, 0]],
  [4.75, [5, 0, 0]],
  [2.96, [3, 0, 2]],
  [7, [5, 0, 0]],
  [NaN, [0, 0, 5]],
])('shows the score %d as %j', (score, stars) => expect(calculateStarsAmount(score)).toEqual(stars))
