/*
 * Tests which new PINs pass the rules and how many attempts failures leave.
 */
import { expect, it } from 'vitest'
import { attemptsLeft, checkPINRule } from './pinRules'

// '123457' passes because only a wholly straight run is refused, while '123444' fails on its three
// equal digits.
it.each([
  ['285091', true],
  ['112233', true],
  ['567890', true],
  ['123457', true],
  ['111234', false],
  ['123444', false],
  ['121212', false],
  ['012345', false],
  ['456789', false],
  ['543210', false],
])('takes %s as a new PIN: %s', (pin, isAllowed) => expect(checkPINRule(pin)).toBe(isAllowed))

it('counts the attempts left, and none without a count from the server', () => {
  expect([1, 3, 5, 7, 0, undefined].map(attemptsLeft)).toEqual([4, 2, 0, 0, 0, 0])
})
