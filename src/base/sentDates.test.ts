/*
 * Runs one text through all three formatters, which only rewrite characters and never parse a
 * date.
 */
import { expect, it } from 'vitest'
import { sentDay, sentMinute, sentTime } from './sentDates'

// Converting 23:30 UTC to a zone ahead could change the day; text without a date passes through,
// and null becomes empty.
it.each([
  ['2026-03-01T23:30:05.12Z', '2026/03/01 23:30:05.12Z', '2026/03/01 23:30', '2026/03/01'],
  ['2026-03-01 09:30:00', '2026/03/01 09:30:00', '2026/03/01 09:30', '2026/03/01'],
  ['2026/03/01 09:30', '2026/03/01 09:30', '2026/03/01 09:30', '2026/03/01'],
  ['2026-03-01', '2026/03/01', '2026/03/01', '2026/03/01'],
  ['即將公布', '即將公布', '即將公布', '即將公布'],
  [null, '', '', ''],
])('shows %j as its server wrote it', (text, time, minute, day) => {
  expect([sentTime(text), sentMinute(text), sentDay(text)]).toEqual([time, minute, day])
})
