import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { dismissNotices, showNotice } from './notice'

const banner = () => document.querySelector('[data-open] strong')?.textContent
const show = (title: string, isAlarm = false) => showNotice({ title, message: '', isAlarm })

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  dismissNotices()
  vi.useRealTimers()
})

it('shows one notice after the other, and alarms first', async () => {
  const parcel = show('parcel')
  void show('bill')
  const alarm = show('gas alarm', true)
  void show('fire alarm', true)
  vi.advanceTimersByTime(4900)
  expect(banner()).toBe('gas alarm')
  document.querySelector<HTMLElement>('[data-open] button')?.click()
  expect(await alarm).toBe(true)
  for (const next of ['fire alarm', 'parcel', 'bill', undefined]) {
    expect(banner()).toBe(next)
    vi.advanceTimersByTime(5000)
  }
  expect(await parcel).toBe(false)
})

it('keeps an alarm that stays until it is tapped, behind newer ones, and when all others are dismissed', async () => {
  const alarm = showNotice({ title: 'fire alarm', message: '', isAlarm: true, stays: true })
  void show('parcel')
  void show('gas alarm', true)
  dismissNotices()
  expect(banner()).toBe('gas alarm')
  vi.advanceTimersByTime(60_000)
  expect(banner()).toBe('fire alarm')
  document.querySelector<HTMLElement>('[data-open] button')?.click()
  expect([await alarm, banner()]).toEqual([true, undefined])
})
