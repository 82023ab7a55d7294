/*
 * Checks `timeProblem` for a start or stop just picked, given the times already set and a fixed
 * `now`.
 */
import { expect, it } from 'vitest'
import { timeProblem, type ScheduleTimes } from './scheduleTimes'

const at = (clock: string, day = 1) => new Date(`2024-05-0${day}T${clock}`).getTime()
/**
 * The 27 seconds matter: a start at 10:03:00 is still accepted, so the current minute doesn't
 * count as past.
 */
const now = at('10:03:27')

// Exactly 5 minutes and exactly 24 hours are allowed. The 24-hour limit is reported for a picked
// stop, whereas a start 49 hours before the stop passes.
it.each<[keyof ScheduleTimes, number, ScheduleTimes, string | undefined]>([
  ['start', at('10:03:00'), {}, undefined],
  ['start', at('10:02:59'), {}, 'PastTimeAlert'],
  ['start', at('12:01'), { stop: at('12:00') }, 'StartAfterEndAlert'],
  ['start', at('11:56'), { stop: at('12:00') }, 'MinimumFiveMinutesAlert'],
  ['start', at('11:55'), { stop: at('12:00') }, undefined],
  ['start', at('11:00'), { stop: at('12:00', 3) }, undefined],
  ['stop', at('10:08:00'), { start: now }, 'MinimumFiveMinutesAlert'],
  ['stop', at('11:59'), { start: at('12:00') }, 'EndBeforeStartAlert'],
  ['stop', at('12:00', 2), { start: at('12:00') }, undefined],
  ['stop', at('12:01', 2), { start: at('12:00') }, 'TimeLimitAlert'],
  ['stop', at('09:00'), { start: at('08:00') }, undefined],
  ['stop', at('09:00'), {}, undefined],
])('a %s at %d beside %j gives %s', (field, picked, times, problem) => {
  expect(timeProblem(field, picked, times, now)?.split('.')[1]).toBe(problem)
})
