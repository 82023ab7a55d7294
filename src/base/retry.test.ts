/*
 * Drives the retry timer with a fake clock and records the second at which each request ran.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createRetry } from './retry'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('repeats a failed request ever later, however often somebody tries by hand in between', async () => {
  const times: number[] = []
  const start = Date.now()
  const request = () => {
    times.push((Date.now() - start) / 1000)
    retry.later()
  }
  const retry = createRetry(request)
  retry.later()
  await vi.advanceTimersByTimeAsync(5000)
  for (let tap = 0; tap < 5; tap++) retry.later()
  await vi.advanceTimersByTimeAsync(135_000)
  // The pauses are 10, 30 and 90 s; the five calls at 5 s find a timer pending.
  expect(times).toEqual([10, 40, 130])

  retry.end()
  await vi.advanceTimersByTimeAsync(600_000)
  retry.later()
  await vi.advanceTimersByTimeAsync(10_000)
  // `end` at 140 s cancels the pending repeat and resets the pause, so `later` at 740 s fires at
  // 750.
  expect(times.slice(3)).toEqual([750])
})
