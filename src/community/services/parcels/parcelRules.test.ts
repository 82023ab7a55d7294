/*
 * Pins the text rules for parcels and the test for a parcel in a locker with tables of cases.
 */
import { expect, it } from 'vitest'
import { formatPostalNumbers, isInSmartLocker, splitNote } from './parcelRules'

it.each([
  ['易碎', '易碎', ''],
  ['A【位置】B【位置】C', 'A【位置】B', '【位置】C'],
  ['【位置】B', '', '【位置】B'],
  [null, '', ''],
])('splits the remark %s', (text, note, place) => expect(splitNote(text)).toEqual({ note, place }))

// "007" has a leading zero and so doesn't rank as a number: like B2 and A1 it follows 9 and 10, in
// the order of the input.
it.each([
  [[12, 3, '12', 'A1'], '#3, #12x2, #A1'],
  [['B2', '007', 10, 'A1', 9], '#9, #10, #B2, #007, #A1'],
  [[], ''],
])('lists the parcel numbers %j', (numbers, text) => expect(formatPostalNumbers(numbers)).toBe(text))

const locker = { Id: 1, Name: 'A', Counter: { Id: 1, Name: '01', ReceiveQrCode: { Code: '' } } }

it.each([
  [locker, '1', 2, true],
  [locker, '4', undefined, true],
  [locker, '1', 1, false],
  [null, '4', 2, false],
])('knows a parcel in a locker (%#)', (SmartLocker, ReceiveType, state, expected) =>
  expect(isInSmartLocker({ SmartLocker, ReceiveType }, state)).toBe(expected),
)
