import { expect, it } from 'vitest'
import { dueTimeOf, formatAtOffset, formatDate, parseDate } from './dates'

const morning = new Date(2026, 2, 1, 9, 30)

it.each(['2026/03/01 09:30', '2026/3/1 9:30', '2026-03-01 09:30:00', '2026-03-01T09:30:00.0000000'])(
  'parses %s as device time',
  (text) => expect(parseDate(text).toDate()).toEqual(morning),
)

it.each(['2026-03-01T01:30:00Z', '2026-03-01 09:30:00+08:00', '2026/03/01 09:30:00+08:00'])(
  'respects the zone of %s',
  (text) => expect(parseDate(text).toISOString()).toBe('2026-03-01T01:30:00.000Z'),
)

it('formats by pattern, and gives no text for no date', () => {
  expect(formatDate(morning, 'YYYY-MM-DDTHH:mm')).toBe('2026-03-01T09:30')
  expect(formatDate('2026-03-01', 'YYYY[年]MM[月]DD[日]')).toBe('2026年03月01日')
  const missing = [null, undefined, '', 'soon']
  expect(missing.map((value) => formatDate(value, 'MM/DD'))).toEqual(['', '', '', ''])
  expect(missing.map((value) => formatAtOffset(value, 'MM/DD'))).toEqual(['', '', '', ''])
})

it.each([
  ['2026/12/31', new Date(2026, 11, 31, 23, 59, 59, 999)],
  ['2028-02-29', new Date(2028, 1, 29, 23, 59, 59, 999)],
  ['2026-12-31 00:00:00', new Date(2026, 11, 31, 23, 59, 59, 999)],
  ['2026-12-31T15:00:00+08:00', new Date('2026-12-31T07:00:00Z')],
])('a deadline of %s passes at %s', (text, end) => expect(dueTimeOf(text)).toBe(end.getTime()))

it('has no end for a missing deadline', () => expect([null, '', '即將公布'].map(dueTimeOf)).toEqual([NaN, NaN, NaN]))

it.each([
  ['2026-02-28T17:30:00', undefined, '2026-03-01 01:30+08:00'],
  ['2026-03-01 01:30:00+08:00', '08:00:00', '2026-03-01 01:30+08:00'],
  ['2026-03-01T01:30:00Z', '-03:30:00', '2026-02-28 22:00-03:30'],
  ['2026-03-01T01:30:00Z', '00:00:00', '2026-03-01 01:30+00:00'],
  ['2026-03-08T02:00:00Z', undefined, '2026-03-08 10:00+08:00'], // daylight saving time starts in the US
  ['2026-03-07T18:30:00Z', undefined, '2026-03-08 02:30+08:00'],
])('shows %s at the offset %s as %s', (text, offset, shown) => {
  expect(formatAtOffset(text, 'YYYY-MM-DD HH:mmZ', offset)).toBe(shown)
})
