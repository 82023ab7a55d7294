/*
 * Checks how `wheelChoices` moves a wanted date into the limits, part by part, and which values it
 * leaves on the wheels.
 */
import { expect, it } from 'vitest'
import { wheelChoices, type Parts } from './wheelChoices'

const early: Parts = [1900, 1, 1, 0, 0]
const late: Parts = [2100, 12, 31, 23, 59]

// The columns are name, wanted, min, max, minute step and expected parts. "Too late" ends at 7:00,
// not at the limit's 7:59: the hour falls from 8 to 7, and minute 0 is then allowed.
it.each<[string, Parts, Parts, Parts, number, Parts]>([
  ['leaves a day within the limits', [1980, 1, 1, 8, 5], early, late, 1, [1980, 1, 1, 8, 5]],
  ['ends a short month', [2025, 2, 31, 0, 0], early, late, 1, [2025, 2, 28, 0, 0]],
  ['knows leap years', [2024, 2, 31, 0, 0], early, late, 1, [2024, 2, 29, 0, 0]],
  ['holds back what is too early', [2026, 3, 9, 8, 0], [2026, 3, 10, 9, 30], late, 1, [2026, 3, 10, 9, 30]],
  ['holds back what is too late', [2026, 12, 24, 8, 0], early, [2026, 3, 10, 7, 59], 1, [2026, 3, 10, 7, 0]],
  ['keeps the time of another day', [2026, 1, 1, 19, 15], [2026, 12, 31, 17, 15], late, 1, [2026, 12, 31, 19, 15]],
  ['keeps to the minute steps', [2026, 3, 9, 8, 53], early, late, 15, [2026, 3, 9, 8, 45]],
])('%s', (_, wanted, min, max, step, expected) => {
  expect(wheelChoices(wanted, min, max, step).parts).toEqual(expected)
})

it('offers only what lies between the limits', () => {
  // The wanted year is 2026, so the lower limit in November 2025 doesn't cut the months.
  const { choices } = wheelChoices([2026, 3, 10, 9, 0], [2025, 11, 5, 0, 0], [2026, 3, 10, 9, 20], 15)
  expect(choices[0]).toEqual([2025, 2026])
  expect(choices[1]).toEqual([1, 2, 3])
  expect(choices[2]).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10])
  expect(choices[4]).toEqual([0, 15])
})
