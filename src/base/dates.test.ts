/*
 * Checks date reading and writing against community time, which is UTC+8, with the phone's zone
 * set in turn to Taipei, Tokyo and Los Angeles. Expected values are fixed instants or texts, so a
 * function that slipped into the phone's clock would fail in at least one zone. The phone
 * functions are the exception and get one expected clock per zone. Missing dates and the app's
 * language don't depend on the zone and are tested once, outside the loop.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { switchLanguage } from '@/i18n/messages'
import {
  dueTimeOf,
  formatAtOffset,
  formatDate,
  formatPhoneTime,
  phoneTimeOf,
  shortDate,
  startOfDay,
  timeOf,
  weekdayOf,
} from './dates'

const { TZ } = process.env
/**
 * `null` matters here because `Number(null)` is 0, which would show as a day in 1970 instead of as
 * no date.
 */
const missing = [null, undefined, '', 'soon']

describe.each(['Asia/Taipei', 'Asia/Tokyo', 'America/Los_Angeles'])('on a phone in %s', (zone) => {
  beforeEach(() => void (process.env.TZ = zone))
  afterEach(() => void (process.env.TZ = TZ))

  // Digits after the milliseconds are dropped, and a zone in the text wins over +08:00: 10:30+0900
  // is 01:30 UTC.
  it.each([
    ['2026/03/01 09:30', '2026-03-01T01:30:00.000Z'],
    ['2026/3/1 9:30', '2026-03-01T01:30:00.000Z'],
    ['2026-03-01 09:30:00', '2026-03-01T01:30:00.000Z'],
    ['2026-03-01T09:30:05.1234567', '2026-03-01T01:30:05.123Z'],
    ['2026-03-01', '2026-02-28T16:00:00.000Z'],
    ['2026-03-01T01:30:00Z', '2026-03-01T01:30:00.000Z'],
    ['2026-03-01 09:30:00+08:00', '2026-03-01T01:30:00.000Z'],
    ['2026/03/01 10:30:00+0900', '2026-03-01T01:30:00.000Z'],
  ])('reads %s', (text, time) => expect(new Date(timeOf(text)).toISOString()).toBe(time))

  // 16:30 UTC on 4 May (month index 4) is 00:30 on Sunday the 5th. A single `T` is no token and
  // stays, and hour 0 shows as 12 on the 12-hour clock.
  it.each([
    ['yyyy/MM/dd 週W HH:mm', '2024/05/05 週日 00:30'],
    ['YYYY-MM-DDTHH:mm', '2024-05-05T00:30'],
    ['YYYY[年]M月D日', '2024年5月5日'],
    ['TT hh:mm', '上午 12:30'],
    ['h:mm A', '12:30 AM'],
    ['YYYYMMDD[f]HHmmssSSS', '20240505f003009007'],
  ])('writes %s', (pattern, text) => expect(formatDate(Date.UTC(2024, 4, 4, 16, 30, 9, 7), pattern)).toBe(text))

  it('knows the days, also while the clocks change elsewhere', () => {
    // Los Angeles skips an hour on 8 March 2026, so adding days by the phone's clock could miss
    // midnight.
    const lateSaturday = '2026-03-07T23:30'
    expect(formatDate(startOfDay(lateSaturday, 2), 'YYYY/MM/DD HH:mm')).toBe('2026/03/09 00:00')
    expect([weekdayOf(lateSaturday), weekdayOf('2026/03/08')]).toEqual([6, 0])
  })

  it.each([
    ['2026/12/31', '2026-12-31T23:59:59.999+08:00'],
    ['2026-12-31 00:00:00', '2026-12-31T23:59:59.999+08:00'],
    ['2026-12-31T15:00:00+08:00', '2026-12-31T15:00:00+08:00'],
  ])('a deadline of %s passes at %s', (text, end) => expect(dueTimeOf(text)).toBe(Date.parse(end)))

  // Text without a zone counts as UTC here: 17:30 plus 8 hours is 01:30 the next day.
  it.each([
    ['2026-02-28T17:30:00', undefined, '2026-03-01 01:30+08:00'],
    ['2026-03-01 01:30:00+08:00', '08:00:00', '2026-03-01 01:30+08:00'],
    ['2026-03-01T01:30:00Z', '-03:30:00', '2026-02-28 22:00-03:30'],
    ['2026-03-08T02:00:00Z', undefined, '2026-03-08 10:00+08:00'],
  ])('shows %s at the offset %s as %s', (text, offset, shown) => {
    expect(formatAtOffset(text, 'YYYY-MM-DD HH:mmZ', offset)).toBe(shown)
  })

  it('shows and reads the phone time where that is wanted', () => {
    const phoneClock = { 'Asia/Taipei': '09:30', 'Asia/Tokyo': '10:30', 'America/Los_Angeles': '17:30' }[zone]
    expect(formatPhoneTime('2026-03-01 09:30', 'HH:mm')).toBe(phoneClock)
    expect(formatPhoneTime(phoneTimeOf('2026-03-01 09:30'), 'YYYY/MM/DD HH:mm')).toBe('2026/03/01 09:30')
  })
})

it('gives no text and no time for no date', () => {
  expect(
    missing.flatMap((value) => [formatDate(value, 'MM/DD'), formatAtOffset(value, 'MM/DD'), shortDate(value)]),
  ).toEqual(Array(12).fill(''))
  // `dueTimeOf` passes NaN through because NaN never equals the start of a day.
  expect(missing.flatMap((value) => [timeOf(value), dueTimeOf(value), startOfDay(value)])).toEqual(Array(12).fill(NaN))
})

it('names the month of a short date in English', async () => {
  expect(shortDate('2027-01-04')).toBe('01/04')
  await switchLanguage('en')
  expect(shortDate('2027-01-04')).toBe('4\u00a0Jan')
  await switchLanguage('zhTW')
})
