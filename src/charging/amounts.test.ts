/*
 * Checks how amounts, times and durations of charging are written, including missing values.
 */
import { expect, it } from 'vitest'
import { displayAmount, displayChargingKHW, displayDuration, formateDate } from './amounts'

it.each([
  [1234.5, '1,234.5', '1234.5'],
  [12.3456, '12.346', '12.346'],
  [0, '0', '0'],
  [undefined, '0', '0'],
])('writes %s as money "%s" and as energy "%s"', (value, money, energy) => {
  expect(displayAmount(value)).toBe(money)
  expect(displayChargingKHW(value)).toBe(energy)
})

// The extra zero goes only if four more digits and a non-digit follow it, so a normal year stays
// whole.
it.each([
  ['02024-05-01 10:00:00', '2024/05/01 10:00'],
  ['2024/05/01T10:00:00', '2024/05/01 10:00'],
  ['2024-05-01T08:30', '2024/05/01 08:30'],
  ['', ''],
  [null, ''],
])('reads the time "%s" as "%s"', (text, shown) => {
  expect(formateDate(text)).toBe(shown)
})

// From April 29, 10:00 to May 1, 13:07:59 is 48 + 3 hours and 7 minutes; hours run past 24, and
// the 59 seconds are cut off.
it.each([
  ['2024-05-01 10:00:00', '2024-05-01 10:00:59', '0分'],
  ['2024-05-01 10:00:00', '2024-05-01 11:05:00', '01時 05分'],
  ['2024-04-29 10:00:00', '2024-05-01 13:07:59', '51時 07分'],
  ['', '2024-05-01 13:07:59', '0分'],
  ['2024-05-01 10:00:00', undefined, '0分'],
])('from %s to %s it took %s', (from, to, shown) => {
  expect(displayDuration(from, to, { hour: '時', minute: '分' })).toBe(shown)
})
