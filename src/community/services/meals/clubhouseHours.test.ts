/*
 * Checks opening hours and pick-up times against one made-up week. Each case passes its own
 * instant as `now`, so the results depend neither on the real clock nor on the time zone of the
 * machine.
 */
import { expect, it } from 'vitest'
import type { Clubhouse } from '@/backend/endpoints/meals'
import {
  checkBusinessHours,
  getBusinessHoursText,
  isPickupDate,
  pickupTimeError,
  reservationOf,
} from './clubhouseHours'

/**
 * '11:00-14:00' becomes 11:00:00 and 14:00:00; a day without hours is closed.
 */
const day = (Weekday: number, ...hours: string[]) => ({
  Weekday,
  IsOpen: hours.length ? 1 : 0,
  ClubhouseBusinessHourses: hours.map((text) => ({
    OpenTime: `${text.slice(0, 5)}:00`,
    CloseTime: `${text.slice(6)}:00`,
  })),
})

/** 1 March 2026 is a Sunday. Monday is closed, and Tuesday is a holiday. */
const clubhouse: Clubhouse = {
  ClubhouseHolidays: [{ HolidayDate: '2026-03-03T00:00:00' }],
  ClubhouseBusinesses: [
    day(7, '11:00-14:00', '17:00-20:00'),
    day(1),
    day(2, '11:00-14:00'),
    day(3, '17:00-20:00', '08:30-10:00'),
    day(4, '22:00-02:00'),
  ],
  ClubhouseTables: [],
}
/**
 * The fixture has no offset of its own, so the code falls back to the same +08:00.
 */
const at = (time: string) => Date.parse(`2026-03-${time}:00+08:00`)

// The closing minute is already outside. Hours past midnight appear in the text but never count as
// open.
it.each([
  ['01T11:00', true, '11:00~14:00、17:00~20:00'],
  ['01T13:59', true, '11:00~14:00、17:00~20:00'],
  ['01T14:00', false, '11:00~14:00、17:00~20:00'],
  ['02T01:00', false, '今日休館中'],
  ['03T12:00', false, '今日休館中'],
  ['05T23:00', false, '22:00~02:00'],
])('at %s the clubhouse is open: %s', (time, isOpen, text) => {
  expect(checkBusinessHours(clubhouse, at(time))).toBe(isOpen)
  expect(getBusinessHoursText(clubhouse, at(time))).toBe(text)
})

it("uses the clubhouse's own offset", () => {
  const abroad = { ...clubhouse, BaseUtcOffset: '-03:30:00' }
  // 23:00 UTC is 19:30 on Sunday at -03:30, inside 17:00-20:00.
  expect(checkBusinessHours(abroad, Date.parse('2026-03-01T23:00:00Z'))).toBe(true)
  expect(reservationOf(abroad, '2026-03-01', '12:30')).toBe('2026-03-01T12:30:00-03:30')
  expect(reservationOf(clubhouse, '2026-03-01', '12:30')).toBe('2026-03-01T12:30:00+08:00')
})

it('takes pick-ups on the open days up to 3 days ahead', () => {
  const dates = ['02-26', '03-01', '03-02', '03-03', '03-04', '03-05']
  // 26 February is past, the 2nd closed, the 3rd a holiday, and the 5th four days ahead.
  expect(dates.filter((date) => isPickupDate(clubhouse, `2026-${date}`, at('01T12:00')))).toEqual(['03-01', '03-04'])
})

// After Sunday's last closing, the next opening skips Monday and the holiday, then takes the
// earlier of Wednesday's unsorted hours, 08:30.
it.each([
  ['01T12:00', '01', '12:00', undefined],
  ['01T12:00', '04', '09:00', undefined],
  ['01T12:00', '01', '11:45', '所選時間已過，請重新選擇'],
  ['02T09:00', '01', '19:00', '所選時間已過，請重新選擇'],
  ['01T12:00', '01', '14:00', '目前非營業時間，當日營業時間為11:00 ~ 14:00、17:00 ~ 20:00'],
  ['01T20:00', '01', '19:00', '目前非營業時間，下個營業時間為3/4 08:30'],
  ['04T12:00', '05', '23:00', '所選時間不在營業時段內，請重新選擇'],
])('at %s, a pick-up on day %s at %s: %s', (now, date, time, error) =>
  expect(pickupTimeError(clubhouse, `2026-03-${date}`, time, at(now))?.split('\n')[0]).toBe(error),
)
