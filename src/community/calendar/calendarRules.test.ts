/*
 * Checks the calendar's date rules on fixed dates. `event` builds one on Sunday, 9 March 2025, and
 * a test overrides just the fields it is about.
 */
import { afterEach, expect, it } from 'vitest'
import type { CalendarEvent } from '@/backend/endpoints/communityTools'
import { switchLanguage } from '@/i18n/messages'
import { dateLineOf, dayKey, eventsByDay, initialDay, monthAfter, monthCells, toPhoneEvent } from './calendarRules'

// The language outlasts a test, and one below switches to English.
afterEach(() => switchLanguage('zhTW'))

const event = (fields: Partial<CalendarEvent>) =>
  ({
    com_id: '1',
    title: 'Meeting',
    start_date: '2025-03-09',
    start_time: '',
    end_time: '',
    ...fields,
  }) as CalendarEvent

it.each([
  [{}, '2025-3-31'],
  [{ month: '5' }, '2025-5-1'],
  [{ year: '2024', month: '2', day: '31' }, '2024-2-29'],
  [{ year: 'x', month: '13', day: '0' }, '2025-3-31'],
])('the query %o selects %s', (query, expected) => {
  // Today is 31 March in UTC+8, though still the 30th in UTC. With a month given, a missing day
  // becomes 1, and 31 February 2024 is cut to the 29th.
  expect(dayKey(initialDay(query, Date.parse('2025-03-31T00:00+08:00')))).toBe(expected)
})

it.each([
  [2026, 12, 1, 2027, 1],
  [2027, 1, -1, 2026, 12],
  [2027, 1, 1, 2027, 2],
])('from %i/%i, a step of %i leads to %i/%i', (from, fromMonth, step, year, month) =>
  expect(monthAfter(from, fromMonth, step)).toEqual({ year, month }),
)

it('lays a month out in six weeks from Sunday', () => {
  const [june, march] = [monthCells(2025, 6), monthCells(2025, 3)]
  // 1 June 2025 is a Sunday, so day 30 is at index 29 and the next cell is null. 1 March is a
  // Saturday, at index 6.
  expect([june.indexOf(1), june.indexOf(30), june[30], june.length]).toEqual([0, 29, null, 42])
  expect([march.indexOf(1), march.indexOf(31)]).toEqual([6, 36])
})

it("keeps the events with a title, of one community or of all, in the server's order", () => {
  const events = [
    event({ com_id: '2', title: 'B' }),
    event({ title: null }),
    event({ start_date: '2025/03/09 00:00:00' }),
  ]
  // Both spellings of the date end up under one key.
  const titles = (comId?: string) =>
    eventsByDay(events, comId)
      .get('2025-3-9')
      ?.map(({ title }) => title)
  expect([titles('1'), titles()]).toEqual([['Meeting'], ['B', 'Meeting']])
})

it('names a Sunday in both languages', async () => {
  expect(dateLineOf(event({}))).toBe('03月09日 星期日')
  await switchLanguage('en')
  expect(dateLineOf(event({}))).toBe('9\u00a0Mar SUN')
})

it.each([
  ['19:30', '21:00:00', [9, 19, 30], [9, 21, 0]],
  ['22:00', '01:00', [9, 22, 0], [10, 1, 0]],
  ['', '', [9, 0, 0], [9, 23, 59]],
] as const)("an event from '%s' to '%s' in the phone's calendar", (start_time, end_time, start, end) => {
  // An end before the start falls on the next day, and empty times mean the whole day until 23:59.
  // Months count from 0, so 2 is March.
  expect(toPhoneEvent(event({ start_time, end_time }))).toMatchObject({
    start: new Date(2025, 2, ...start).getTime(),
    end: new Date(2025, 2, ...end).getTime(),
  })
})
