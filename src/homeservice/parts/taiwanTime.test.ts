/*
 * Freezes the clock at one instant, for which `taiwanNow` must show Taiwan's time: 23:30 UTC is
 * 07:30 a day later.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { formatDate } from '@/base/dates'
import { taiwanNow } from './taiwanTime'

afterEach(() => void vi.useRealTimers())

it('is the time in Taiwan, whatever the zone of the device', () => {
  vi.useFakeTimers({ now: new Date('2026-03-01T23:30:00Z') })
  expect(formatDate(taiwanNow(), 'YYYY/MM/DD HH:mm')).toBe('2026/03/02 07:30')
})
