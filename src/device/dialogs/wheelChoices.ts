/*
 * Converts times to the date parts of a clock and back, and works out what each wheel may offer.
 * `wheelChoices` goes from the year down to the minute, and the parts already fixed decide how the
 * limits cut the next unit. So a date outside the limits is corrected part by part.
 */
import { communityOffset } from '@/i18n/communityClock'

export type DateMode = 'date' | 'time' | 'datetime'

/** Year, month (from 1), day, hour, minute. */
export type Parts = [number, number, number, number, number]

/** The clocks that the wheels can show. */
export const clocks = {
  community: {
    toParts: (time: number): Parts => {
      // The time is shifted so that the UTC getters read the community's clock, whatever zone the
      // phone is in.
      const clock = new Date(time + communityOffset)
      const [year, month, day] = [clock.getUTCFullYear(), clock.getUTCMonth() + 1, clock.getUTCDate()]
      return [year, month, day, clock.getUTCHours(), clock.getUTCMinutes()]
    },
    toTime: ([year, month, day, hour, minute]: Parts) => Date.UTC(year, month - 1, day, hour, minute) - communityOffset,
  },
  phone: {
    toParts: (time: number): Parts => {
      const clock = new Date(time)
      return [clock.getFullYear(), clock.getMonth() + 1, clock.getDate(), clock.getHours(), clock.getMinutes()]
    },
    toTime: ([year, month, day, hour, minute]: Parts) => new Date(year, month - 1, day, hour, minute).getTime(),
  },
}

const from = (first: number, last: number, step = 1) =>
  Array.from({ length: Math.max(0, Math.floor((last - first) / step) + 1) }, (_, index) => first + index * step)

/**
 * A tie goes to the earlier value; without values, `wanted` stays.
 */
const nearest = (wanted: number, values: number[]) =>
  values.reduce(
    (best, value) => (Math.abs(value - wanted) < Math.abs(best - wanted) ? value : best),
    values[0] ?? wanted,
  )

/** Compares the leading date parts with `limit`; negative if they are earlier. */
function compare(parts: number[], limit: Parts) {
  // Equal leading parts give 0, so March stays on offer when the limit is 10 March.
  const different = parts.findIndex((value, index) => value !== limit[index])
  return different < 0 ? 0 : (parts[different] ?? 0) - (limit[different] ?? 0)
}

/** The values of each wheel between `min` and `max`, and the one nearest to `wanted` on each. */
export function wheelChoices(wanted: Parts, min: Parts, max: Parts, minuteStep = 1) {
  const parts: Parts = [...wanted]
  const choices: number[][] = []
  // Has to be called from the largest unit to the smallest, since `before` must hold corrected
  // parts.
  const offer = (unit: keyof Parts & number, values: number[]) => {
    const before = parts.slice(0, unit)
    const within = values.filter(
      (value) => compare([...before, value], min) >= 0 && compare([...before, value], max) <= 0,
    )
    parts[unit] = nearest(parts[unit] ?? 0, within)
    choices.push(within)
  }
  offer(0, from(min[0], max[0]))
  offer(1, from(1, 12))
  // Day 0 is the last day of the month before: for February 2025, `new Date(2025, 2, 0)` is the
  // 28th.
  offer(2, from(1, new Date(parts[0], parts[1], 0).getDate()))
  offer(3, from(0, 23))
  offer(4, from(0, 59, minuteStep))
  return { parts, choices }
}
