/*
 * Tests the notices and alarms with fake timers, mostly by the titles of the banners on screen.
 * Notices take turns of five seconds, while alarms stay until a later `showAlarms` leaves them
 * out. Queue, alarms and board outlive a test, so `afterEach` empties them and runs the remaining
 * timers before real time returns.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openModal } from './modal'
import { dismissNotices, showAlarms, showNotice } from './notice'
import { hideSpinner, showSpinner } from './spinner'

/**
 * A removed banner is inert at once but stays in the DOM for another 200 ms, so it must not count.
 */
const banners = () => [...document.querySelectorAll<HTMLElement>('.device-notice:not([inert])')]
const shown = () => banners().map((banner) => banner.querySelector('strong')?.textContent)
const tap = (index: number, button = 'button') => banners()[index]?.querySelector<HTMLElement>(button)?.click()
const show = (title: string) => showNotice({ title, message: '' })
const onAnswer = vi.fn()
let isInView = true
let look = () => {}
/**
 * Takes the whole list of alarms each time: those not named are removed, and `raise()` removes
 * them all.
 */
const raise = (...titles: string[]) =>
  showAlarms(new Map(titles.map((title) => [title, { title, message: '' }])), onAnswer)

// Reports as soon as a banner is observed. `look` reports again for the latest observer, after a
// test has changed `isInView`. It can't be an arrow function, since it is called with `new`.
vi.stubGlobal('IntersectionObserver', function (report: (entries: object[]) => void) {
  look = () => report([{ isIntersecting: isInView }])
  return { observe: look, disconnect: () => {} }
})

beforeEach(() => {
  vi.useFakeTimers()
  onAnswer.mockReset()
})
afterEach(() => {
  raise()
  dismissNotices()
  vi.runAllTimers()
  vi.useRealTimers()
})

it('shows one notice after the other, and all alarms at once, in their order and before the others', async () => {
  const parcel = show('parcel')
  void show('bill')
  raise('gas')
  raise('fire', 'gas', 'door')
  expect(shown()).toEqual(['fire', 'gas', 'door', 'parcel'])
  raise('door', 'fire', 'gas')
  expect(shown()).toEqual(['door', 'fire', 'gas', 'parcel'])
  raise('fire', 'gas', 'door')
  expect(shown()).toEqual(['fire', 'gas', 'door', 'parcel'])
  // The parcel starts to fade after 4600 ms, when the bill appears, and is gone after 5000.
  vi.advanceTimersByTime(5000)
  expect(shown()).toEqual(['fire', 'gas', 'door', 'bill'])
  expect(await parcel).toBe(false)
  vi.advanceTimersByTime(60_000)
  expect(shown()).toEqual(['fire', 'gas', 'door'])
  tap(0)
  // Still the second banner, because answering an alarm doesn't remove it.
  tap(1, '.close')
  expect(onAnswer.mock.calls).toEqual([
    ['fire', true],
    ['gas', false],
  ])
})

it('still takes a tap while it fades into the next one, which stays', async () => {
  const parcel = show('parcel')
  void show('bill')
  // Between 4600 and 5000 ms both are there, the parcel fading.
  vi.advanceTimersByTime(4900)
  expect(shown()).toEqual(['parcel', 'bill'])
  tap(0)
  expect(await parcel).toBe(true)
  // The bill has been up for 4300 ms by now. The tap on the parcel must not have moved the queue
  // on.
  vi.advanceTimersByTime(4000)
  expect(shown()).toEqual(['bill'])
  dismissNotices()
  expect(shown()).toEqual([])
})

it('keeps alarms when the others are dismissed, until they are left out', () => {
  raise('fire', 'gas')
  void show('parcel')
  void show('bill')
  dismissNotices()
  vi.advanceTimersByTime(60_000)
  expect(shown()).toEqual(['fire', 'gas'])
  raise('gas')
  expect(shown()).toEqual(['gas'])
})

it('stays above whatever opens and closes meanwhile', () => {
  raise('fire')
  const dialogs = [document.createElement('dialog'), document.createElement('dialog')] as const
  const close = dialogs.map((dialog) => openModal(dialog, () => {}))
  expect(dialogs[1].contains(banners()[0] ?? null)).toBe(true)
  close[1]?.()
  vi.advanceTimersByTime(1000)
  expect(dialogs[0].contains(banners()[0] ?? null)).toBe(true)
  close[0]?.()
  vi.advanceTimersByTime(1000)
  expect(shown()).toEqual(['fire'])

  // In the document before the other dialog but opened after it, so the board has to follow the
  // order of opening, not that of the DOM.
  const first = document.body.appendChild(document.createElement('dialog'))
  openModal(document.createElement('dialog'), () => {})()
  const closeSecond = openModal(document.createElement('dialog'), () => {})
  const closeFirst = openModal(first, () => {})
  expect(first.contains(banners()[0] ?? null)).toBe(true)
  closeFirst()
  closeSecond()
})

it('waits while alarms push it out of sight', () => {
  isInView = false
  void show('parcel')
  vi.advanceTimersByTime(60_000)
  expect(shown()).toEqual(['parcel'])
  isInView = true
  // The five seconds start only here, not when the notice was drawn.
  look()
  vi.advanceTimersByTime(4000)
  expect(shown()).toEqual(['parcel'])
  vi.advanceTimersByTime(1000)
  expect(shown()).toEqual([])
})

it('cannot be tapped while a spinner blocks the screen, and shows for five seconds after it, but an alarm can', async () => {
  const parcel = vi.fn()
  void show('parcel').then(parcel)
  raise('fire')
  await vi.advanceTimersByTimeAsync(4000)
  showSpinner()
  // Shown twice, so the first `hideSpinner` leaves the screen blocked.
  showSpinner()
  await vi.advanceTimersByTimeAsync(9000)
  hideSpinner()
  // The parcel lies below the alarm and ignores this tap; the alarm takes the next one.
  tap(1)
  tap(0)
  await vi.advanceTimersByTimeAsync(9000)
  expect(onAnswer.mock.calls).toEqual([['fire', true]])
  raise()
  expect([shown(), parcel.mock.calls]).toEqual([['parcel'], []])
  hideSpinner()
  // The 4000 ms before the spinner don't count. After 4900 new ones the notice is fading, but can
  // still be tapped.
  await vi.advanceTimersByTimeAsync(4900)
  expect(shown()).toEqual(['parcel'])
  tap(0)
  await vi.advanceTimersByTimeAsync(0)
  expect(parcel).toHaveBeenCalledExactlyOnceWith(true)
})
