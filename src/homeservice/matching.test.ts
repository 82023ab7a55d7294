/*
 * Checks how a wanted time becomes a matching request, and which orders are matched at all. Time
 * type 10 asks by kind of day through `SpecifyTime`; the other types tested ask for a date through
 * `SpecifyDate`.
 */
import { expect, it } from 'vitest'
import { matchRequest, needsMatching } from './matching'

const booked = { date: '2026-03-06T00:00:00', start: '2026/03/06 09:30:00', end: '2026/03/06 23:59:59' }

// Type 1 takes whole hours from the slot, hence the unpadded 9:00. Type 2 covers the day, type 5
// keeps only the booked start, and type 6 keeps both booked times.
it.each([
  [1, 1, '9:00', '13:00'],
  [1, 4, '18:00', '22:00'],
  [2, 0, '00:00', '23:30'],
  [5, 0, '09:30', '23:30'],
  [6, 0, '09:30', '23:59'],
])('asks for staff on the booked day: time type %i, slot %i', (timeType, slot, start, end) => {
  expect(matchRequest(7, 49, { ...booked, timeType, slot })).toEqual({
    OrderId: 7,
    SupplierId: 49,
    SendJobInSpecifyRange: false,
    SpecifyDate: [{ Date: '2026/03/06', StartTime: `2026/03/06 ${start}`, EndTime: `2026/03/06 ${end}` }],
  })
})

const afternoon = (IsWeekend: boolean) => ({ IsWeekend, StartHour: 13, EndHour: 18 })

// Day kind 3 is neither weekdays nor weekends, so both are listed, except with slot 7, where no
// restriction remains and the value is null.
it.each([
  [1, 2, [afternoon(false)]],
  [2, 7, [{ IsWeekend: true, StartHour: 9, EndHour: 22 }]],
  [3, 2, [afternoon(false), afternoon(true)]],
  [3, 7, null],
])('asks for staff by kind of day %i and slot %i', (dayKind, slot, SpecifyTime) => {
  const request = matchRequest('7', 49, { ...booked, timeType: 10, dayKind, slot })
  expect([request.SpecifyTime, request.SpecifyDate]).toEqual([SpecifyTime, undefined])
})

// Both types look the slot up, so both must throw.
it.each([1, 10])('refuses a slot without hours for time type %i', (timeType) => {
  expect(() => matchRequest(7, 49, { ...booked, timeType, slot: 3 })).toThrow('slot')
})

it.each([
  [25, 121, 1, true],
  [49, 130, 1, false],
  [12, 158, 1, false],
  [49, 158, 9, false],
])('matches supplier %i, service type %i, time type %i: %s', (supplier_id, ServiceTypeId, timeType, expected) => {
  expect(needsMatching({ supplier_id, ServiceTypeId }, timeType)).toBe(expected)
})
