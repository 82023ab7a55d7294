/*
 * Checks durations from a fixed start, with zero parts, unpadded hours, whole days and a missing
 * end.
 */
import { expect, it } from 'vitest'
import { calculateAndFormatDuration } from './duration'

const start = '2024-05-01 10:00:00'
it.each([
  ['2024-05-01 10:00:00', '00時 00分'],
  ['2024-05-01 10:00:59', '00時 00分 59秒'],
  ['2024-05-01 11:02:05', '1時 02分 05秒'],
  ['2024-05-01 12:00:00', '2時 00分'],
  ['2024-05-02 11:01:01', '1日 1時 01分 01秒'],
  ['', undefined],
  [null, undefined],
])('until %s it takes %s', (end, text) => expect(calculateAndFormatDuration(start, end)).toBe(text))
