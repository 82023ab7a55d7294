/*
 * Checks the daily activity report on a fake clock that starts at 23:30 UTC, half an hour before
 * the next UTC day.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, refused } from '../fakeBackEnd'
import { updateLoginDate } from './loginDate'

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2024-03-10T23:30:00Z') })
  updateDeviceRecord({ time: '2025-01-01 00:00:00' })
})
afterEach(() => vi.useRealTimers())

it('is told once on each UTC day, even when that fails, and whenever it is forced', async () => {
  const { sent } = fakeBackEnd({ '/Device/UpdateUserLoginDate': () => refused(500000, 500) })
  const calls = async (options?: { forced: boolean }) => {
    await updateLoginDate(options)
    return sent.length
  }
  // Running totals: the first call sends, the second finds today's date stored despite the
  // refusal, and the forced one sends anyway.
  expect([await calls(), await calls(), await calls({ forced: true })]).toEqual([1, 1, 2])
  vi.setSystemTime(new Date('2024-03-11T00:00:00Z'))
  expect(await calls()).toBe(3)
})
