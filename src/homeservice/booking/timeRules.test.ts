/*
 * Checks the rules for dates, parts of the day and clock times as pure functions, mostly in tables
 * of input and expected result. The helpers turn short texts such as "09:00-12:00 13:00-15:00"
 * into opening hours and run them through the same steps as the booking page: first the multiples
 * of the step, then the times left on the date. The current time is passed in, so no clock has to
 * be faked.
 */
import { describe, expect, it } from 'vitest'
import {
  $getTimeSlot,
  chooseEnd,
  chooseTime,
  closedHours,
  endOfSlot,
  firstOpenDay,
  slotsOf,
  sortDateTimeRange,
  sortOpenDateTime,
  startsAmong,
  timesOn,
} from './timeRules'

const monday = '2026/03/02'
const onMonday = (time: string) => Date.parse(`2026-03-02T${time}+08:00`)
/**
 * With a `now` on another day, no time of that Monday counts as past.
 */
const dayBefore = Date.parse('2026-03-01T20:00+08:00')

/**
 * Ranges are separated by spaces. One without an end, such as "09:00-", gets an empty `DueTime`.
 */
const openOn = (Days: number, hours: string) =>
  hours.split(' ').map((range) => {
    const [StartTime = '', DueTime = ''] = range.split('-')
    return { ServiceId: 1, Days, StartTime, DueTime }
  })
const times = (hours: string, step: number, now = dayBefore) =>
  timesOn(monday, sortDateTimeRange(openOn(1, hours), step), now)
const at = (time: string) => ({ selectHour: time.slice(0, 2), selectMinute: time.slice(3) })

// The code is a sum: 3 is 1 + 2, and two slots bring in 7 as well. 4 is a single slot and stays
// alone; 0 and 9 lie outside 1 to 7 and offer nothing.
it.each([
  [3, [1, 2, 7]],
  [4, [4]],
  [7, [1, 2, 4, 7]],
  [0, []],
  [9, []],
])('the reservation code %d offers the slots %j', (code, slots) => expect(slotsOf(code)).toEqual(slots))

// A slot is left until it ends, not until it begins: at 12:01 the morning still counts, as it ends
// at 13:00. At 18:01 only the evening remains, so 7 is no longer added.
it.each([
  [12, [1, 2, 4, 7]],
  [13, [2, 4, 7]],
  [18, [4]],
  [22, []],
])('at %d:01 today, the slots %j are left', (hour, slots) => {
  expect(slotsOf(7, monday, onMonday(`${hour}:01`))).toEqual(slots)
  // The same moment leaves all four slots of the next day untouched.
  expect(slotsOf(7, '2026/03/03', onMonday(`${hour}:01`))).toHaveLength(4)
})

it('ends a booking without a part of the day with its date', () =>
  expect([endOfSlot(monday, 2), endOfSlot(monday)]).toEqual([`${monday} 18:00`, monday]))

describe('the times on offer', () => {
  // Times are multiples of the step counted from midnight, not from the opening: 09:15 in steps of
  // 30 begins at 09:30. Both ends count if they are multiples, seconds are ignored, and "24:00"
  // stays a time of the closing day.
  it.each([
    ['09:30-12:00', 60, '10:00 11:00 12:00'],
    ['09:15-10:45', 30, '09:30 10:00 10:30'],
    ['09:45-11:00', 30, '10:00 10:30 11:00'],
    ['11:30-12:00 12:30-12:45', 30, '11:30 12:00 12:30'],
    ['09:10-09:22', 5, '09:10 09:15 09:20'],
    ['23:00:00-24:00:00', 30, '23:00 23:30 24:00'],
  ])('%s in steps of %d', (hours, step, offered) => expect(times(hours, step).join(' ')).toBe(offered))

  // A time equal to the current minute can still be booked: at 14:00 the hour 14:00 is offered, at
  // 14:01 it is 15:00.
  it.each([
    [30, 20, '14:30'],
    [30, 40, '15:00'],
    [5, 50, '14:50'],
    [5, 56, '15:00'],
    [60, 0, '14:00'],
    [60, 1, '15:00'],
  ])('today, in steps of %d at 14:%d, begin at %s', (step, minute, first) => {
    expect(times('09:00-18:00', step, onMonday(`14:${String(minute).padStart(2, '0')}`))[0]).toBe(first)
  })

  // 12:00 is on offer as an end, but no visit can begin as the break does; 13:00 stays because the
  // hours open again.
  it('leave out closing times for a start, also before a break', () => {
    const hours = '09:00-12:00 13:00-15:00'
    expect(startsAmong(times(hours, 60), openOn(1, hours), monday).join(' ')).toBe('09:00 10:00 11:00 13:00 14:00')
  })
})

it('moves on to the next working day when a day has nothing left', () => {
  const days = [2, 3, 4, 5].map((day) => ({ FeatureDate: `2026/03/0${day}`, IsWork: day !== 4 }))
  const isLate = (date: string) => date === '2026/03/05'
  // The 4th is no working day, so it isn't reported as passed over.
  expect(firstOpenDay(days, monday, isLate)).toEqual({ date: '2026/03/05', skipped: [monday, '2026/03/03'] })
  // Without the 5th, no candidate can be booked, and the date is empty.
  expect(firstOpenDay(days.slice(0, 3), monday, isLate).date).toBe('')
})

// A wanted end survives only if it lies after the start: 15:30 stays with a start at 10:00, but
// after 16:30 the next offered time, 17:00, is taken. A start at 12:00 in steps of 30 ends at
// 13:00, since the break offers nothing in between.
describe('the end time', () => {
  it.each([
    { step: 60, start: '12:00', wanted: '', end: '13:00' },
    { step: 30, start: '10:30', wanted: '', end: '11:00' },
    { step: 30, start: '12:00', wanted: '', end: '13:00' },
    { step: 5, start: '10:20', wanted: '10:10', end: '10:25' },
    { step: 5, start: '10:55', wanted: '10:10', end: '11:00' },
    { step: 30, start: '10:00', wanted: '15:30', end: '15:30' },
    { step: 30, start: '16:30', wanted: '15:30', end: '17:00' },
  ])('is $end after a start at $start, when "$wanted" was chosen', ({ step, start, wanted, end }) => {
    const offered = times('09:00-12:00 13:00-18:00', step)
    const first = chooseTime(offered, at(start))
    expect(chooseEnd(offered, first, at(wanted))).toMatchObject(at(end))
  })
})

// A break counts only if the booking goes on past closing and began before the reopening. So 09:00
// to 12:00 and 13:00 to 15:00 touch the break without spanning it. The last case lists its hours
// out of order.
it.each([
  ['09:00-12:00 12:00-18:00', '10:00', '15:00', []],
  ['09:00-12:00 13:00-18:00', '10:00', '15:00', ['[12:00-13:00]']],
  ['09:00-12:00 13:00-18:00', '09:00', '12:00', []],
  ['09:00-12:00 13:00-18:00', '10:00', '13:00', ['[12:00-13:00]']],
  ['09:00-12:00 13:00-18:00', '13:00', '15:00', []],
  ['17:00-24:00 7:00-11:00 12:00-16:00', '08:00', '24:00', ['[11:00-12:00]', '[16:00-17:00]']],
])('open %s, a booking from %s to %s spans the breaks %j', (hours, start, end, breaks) => {
  // The second weekday has a break from 10:00 to 11:00, which must not show up among Monday's.
  const ranges = sortOpenDateTime([...openOn(1, hours), ...openOn(2, '09:00-10:00 11:00-18:00')])
  expect(closedHours(ranges, monday, at(start), at(end))).toEqual(breaks)
})

it('leaves out opening hours that lack a time, and keeps the others', () =>
  expect(sortOpenDateTime(openOn(1, '09:00- 13:00-17:00'))).toEqual(openOn(1, '13:00-17:00')))

// 0 matches no slot, so it gives the full list just as a missing code does.
it('names the time slot of a code, and all of them without one', () => {
  expect($getTimeSlot(4)).toEqual([{ title: '晚上', reservation: 4 }])
  expect([$getTimeSlot().length, $getTimeSlot(0).length]).toEqual([4, 4])
})
