/*
 * Checks that `lazy` shares one load among waiting calls and doesn't keep a failed one.
 */
import { expect, it, vi } from 'vitest'
import { lazy } from './lazy'

it('keeps the order of calls that come while the function loads, and loads it again after a failure', async () => {
  const calls: number[] = []
  const load = vi.fn(() => Promise.resolve((call: number) => calls.push(call)))
  load.mockRejectedValueOnce(new Error('Failed to fetch'))
  const add = lazy(load)
  await expect(add(0)).rejects.toThrow('Failed to fetch')
  await Promise.all([1, 2, 3].map(add))
  // Two loads: the rejected one, and one shared by calls 1 to 3.
  expect([calls, load.mock.calls.length]).toEqual([[1, 2, 3], 2])
})
