/*
 * Runs isOrderNext on histories written as space-separated addresses, after putOrderAside has
 * stored the first one.
 */
import { expect, it, vi } from 'vitest'
import { isOrderNext, putOrderAside } from './waitingOrder'

vi.mock('framework7-vue', () => ({ f7: { loginScreen: { close: vi.fn() } } }))
// putOrderAside returns early unless the service screen is in front, and isOrderAside would stay
// false, so no row could expect true.
vi.mock('./frontView', () => ({ frontView: () => 'serviceScreen', isOrderAside: { value: false } }))

it.each([
  ['/ /tab /intro', '/ /tab /intro /bills', true],
  ['/ /tab /intro', '/ /tab /message', true],
  ['/ /tab /chat', '/ /tab /chat', true],
  ['/ /tab', '/ /tab', true],
  ['/', '/ /bills', true],
  ['/ /tab /intro', '/ /tab /message /bills', false],
  ['/ /tab /intro', '/ /tab', false],
  ['/ /tab /intro', '/ /profile', false],
])('an order that lay above "%s" is one step back from "%s": %s', (below, history, isNext) => {
  putOrderAside(below.split(' '))
  expect(isOrderNext(history.split(' '))).toBe(isNext)
})
