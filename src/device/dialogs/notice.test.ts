import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openModal } from './modal'
import { dismissNotices, showAlarmNotice, showNotice } from './notice'
import { hideSpinner, showSpinner } from './spinner'

const banners = () => [...document.querySelectorAll<HTMLElement>('.device-notice:not([inert])')]
const shown = () => banners().map((banner) => banner.querySelector('strong')?.textContent)
const tap = (index: number, button = 'button') => banners()[index]?.querySelector<HTMLElement>(button)?.click()
const show = (title: string) => showNotice({ title, message: '' })
const raise = (title: string, end = new AbortController()) => showAlarmNotice({ title, message: '' }, end.signal)

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  dismissNotices()
  vi.runAllTimers()
  vi.useRealTimers()
})

it('shows one notice after the other, and all alarms at once, before them', async () => {
  const parcel = show('parcel')
  void show('bill')
  const gas = raise('gas')
  const fire = raise('fire')
  expect(shown()).toEqual(['fire', 'gas', 'parcel'])
  vi.advanceTimersByTime(5000)
  expect(shown()).toEqual(['fire', 'gas', 'bill'])
  expect(await parcel).toBe(false)
  vi.advanceTimersByTime(60_000)
  expect(shown()).toEqual(['fire', 'gas'])
  tap(0)
  tap(0, '.close')
  expect([await fire, await gas, shown()]).toEqual([true, false, []])
})

it('keeps alarms when the others are dismissed, until they are over', async () => {
  const end = new AbortController()
  const alarm = raise('fire', end)
  void show('parcel')
  void show('bill')
  dismissNotices()
  vi.advanceTimersByTime(60_000)
  expect(shown()).toEqual(['fire'])
  end.abort()
  expect([await alarm, shown()]).toEqual([false, []])
})

it('stays above whatever opens and closes meanwhile', () => {
  const end = new AbortController()
  void raise('fire', end)
  const dialogs = [document.createElement('dialog'), document.createElement('dialog')] as const
  const close = dialogs.map((dialog) => openModal(dialog, () => {}))
  expect(dialogs[1].contains(banners()[0] ?? null)).toBe(true)
  close[1]?.()
  vi.advanceTimersByTime(1000)
  expect(dialogs[0].contains(banners()[0] ?? null)).toBe(true)
  close[0]?.()
  vi.advanceTimersByTime(1000)
  expect(shown()).toEqual(['fire'])

  const first = document.body.appendChild(document.createElement('dialog'))
  openModal(document.createElement('dialog'), () => {})()
  const closeSecond = openModal(document.createElement('dialog'), () => {})
  const closeFirst = openModal(first, () => {})
  expect(first.contains(banners()[0] ?? null)).toBe(true)
  closeFirst()
  closeSecond()
  end.abort()
})

it('cannot be tapped while a spinner blocks the screen, and shows for five seconds after it, but an alarm can', async () => {
  const parcel = vi.fn()
  void show('parcel').then(parcel)
  const fire = raise('fire')
  await vi.advanceTimersByTimeAsync(4000)
  showSpinner()
  showSpinner()
  await vi.advanceTimersByTimeAsync(9000)
  hideSpinner()
  tap(1)
  tap(0)
  await vi.advanceTimersByTimeAsync(9000)
  expect([await fire, shown(), parcel.mock.calls]).toEqual([true, ['parcel'], []])
  hideSpinner()
  await vi.advanceTimersByTimeAsync(4900)
  expect(shown()).toEqual(['parcel'])
  tap(0)
  await vi.advanceTimersByTimeAsync(0)
  expect(parcel).toHaveBeenCalledExactlyOnceWith(true)
})
