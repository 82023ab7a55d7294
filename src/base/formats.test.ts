/*
 * Checks the text helpers with inputs at their edges: uneven versions, future dates, missing
 * numbers and full-width characters.
 */
import { expect, it } from 'vitest'
import {
  $fullChar2halfChar,
  $priceFormat,
  $timeSince,
  $versionCompare,
  formatCountCapped,
  formatSerial,
  formatThousands,
  sanitizeAnalyticsName,
  truncateString,
} from './formats'

// Parts compare as numbers, so 10 beats 9; a missing part counts as 0, and letters compare by
// character code.
it.each([
  ['4.10.0', '4.9.9', 1],
  ['1.0', '1.0.0', 0],
  ['2.6.1', '2.7', -1],
  ['1.b', '1.a', 1],
])('compares version %s with %s', (a, b, result) => expect($versionCompare(a, b)).toBe(result))

// The largest unit that fits is rounded down: 8 days give 1 week. A future date, as with -60, has
// no unit.
it.each([
  [59, '現在'],
  [-60, '現在'],
  [61, '1分鐘前'],
  [7200, '2小時前'],
  [8 * 86400, '1週前'],
  [400 * 86400, '1年前'],
])('says how long ago %i seconds are', (seconds, text) =>
  expect($timeSince(new Date(Date.now() - seconds * 1000))).toBe(text),
)

it('groups numbers and caps counts', () => {
  expect(['1234567', 1234.5678, 'x', null].map(formatThousands)).toEqual(['1,234,567', '1,234.5678', '0', '0'])
  expect([1234567, 2856.6, -1200].map($priceFormat)).toEqual(['1,234,567', '2,856.6', '-1,200'])
  // The arrow function keeps `map` from passing the index as the cap.
  expect([9999, 10000, 'x'].map((count) => formatCountCapped(count))).toEqual(['9,999', '9,999+', '0'])
})

it('leaves out the number of a parcel that has none', () => {
  expect([12, 'A1', 0, '', null, undefined].map(formatSerial)).toEqual(['#12', '#A1', '#0', '', '', ''])
})

it('cleans texts', () => {
  expect($fullChar2halfChar('ｙｉ＠ｅｘ．ｔｗ　ａ')).toBe('yi@ex.tw a')
  expect(sanitizeAnalyticsName('全盈+PAY  付款--1')).toBe('全盈_PAY_付款__1')
  expect([truncateString(null), truncateString('member', 0), truncateString('member', 3)]).toEqual([
    '',
    'member',
    'mem',
  ])
})
