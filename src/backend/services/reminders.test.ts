/*
 * Checks the reminder dates on both sides of the mid-month limit and across a year's end: from 20
 * November, month index 10 plus 4 is 14, which Date turns into March of the next year.
 */
import { expect, it } from 'vitest'
import { formatDate } from '@/base/dates'
import { reminderTimes } from './reminders'

it.each([
  ['2024-03-10T09:00', ['2024-06-16 11:00', '2024-07-16 11:00', '2024-08-16 11:00']],
  ['2024-03-15T23:59', ['2024-06-16 11:00', '2024-07-16 11:00', '2024-08-16 11:00']],
  ['2024-03-16T00:00', ['2024-07-16 11:00', '2024-08-16 11:00', '2024-09-16 11:00']],
  ['2024-11-20T12:00', ['2025-03-16 11:00', '2025-04-16 11:00', '2025-05-16 11:00']],
])('who was here on %s is reminded on %o', (now, expected) => {
  expect(reminderTimes(new Date(now)).map((time) => formatDate(time, 'YYYY-MM-DD HH:mm'))).toEqual(expected)
})
