/*
 * Pins down the texts and measures that the figures helpers derive from thresholds, attendance and
 * meeting times. The expected strings are the translated texts, so a change of wording breaks
 * these cases just as a change of rounding does.
 */
import { expect, it } from 'vitest'
import { atLeast, attendanceShare, measuresOf, meetingTime, thresholdLine } from './figures'

/**
 * 12.2 households have to show as 13, because households are rounded up, while an area of 1200.504
 * shows as 1200.5.
 */
const tabletThreshold = { thresholdRatio: 0.5, threshold: 12.2, total: 25 }
const areaThreshold = { thresholdRatio: 2 / 3, threshold: 1200.504, total: 1800.756 }
const both = { tabletThreshold, areaThreshold }
const households = { tabletThreshold, areaThreshold: null }
const area = { tabletThreshold: null, areaThreshold }

it.each([
  [both, false, '區分所有權人及佔比達50.00％（13戶／1200.5平方公尺）', ['tablet', 'area']],
  [households, false, '區分所有權人達50.00％（13戶）', ['tablet']],
  [area, false, '區分所有權佔比達66.67％（1200.5平方公尺）', ['area']],
  [both, true, '區分所有權人達50.00％（13戶）', ['tablet']],
])('explains threshold %#', (pair, isAnonymous, text, measures) => {
  const line = thresholdLine(pair, { isAnonymous })
  expect(`${line?.leadIn}${line?.value}`).toBe(text)
  expect(measuresOf(pair, isAnonymous)).toEqual(measures)
})

it('copes without a threshold', () => {
  expect([thresholdLine(null), atLeast(undefined), measuresOf(null)]).toEqual([null, '-', ['tablet', 'area']])
})

// 1 of 10,000 is exactly 0.01 percent and still gets the tiny text, as that limit is inclusive. A
// total of 0 must not divide.
it.each([
  [0, 120, '0.00％'],
  [40, 120, '33.33％'],
  [4, 100_000, '＜0.01％'],
  [1, 10_000, '＜0.01％'],
  [3, 0, '0.00％'],
])('shows %d of %d present as %s', (registered, total, text) => {
  expect(attendanceShare(registered, total).text).toBe(text)
})

it.each([
  ['2026-03-01T11:45:00', '2026/03/01 09:30~11:45'],
  ['', '2026/03/01 09:30'],
])('shows the time of a meeting that ends at "%s"', (dueAt, text) => {
  expect(meetingTime({ startAt: '2026-03-01T09:30:00', dueAt }, '~')).toBe(text)
})
