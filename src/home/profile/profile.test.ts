/*
 * Tests the rules of the profile page as plain functions: when a card binding has ended, which
 * missing details cause a warning, and how the version is written.
 */
import { expect, it } from 'vitest'
import { isBindingOver } from './cardBinding'
import { isAccountIncomplete, isProfileIncomplete, semanticVersioning } from './profileRules'

// An empty previous address is the first page loaded, which never ends the binding, not even at a
// sign-in. Moving from the list to the add page goes on, while loading the list twice in a row
// ends it.
it.each([
  ['', '/login', false],
  ['/member/creditCardBinding', '/member/addCreditCard', false],
  ['/member/addCreditCard', '/member/creditCardBinding', false],
  ['/member/addCreditCard', '/bank/verify', false],
  ['/member/creditCardBinding', '/member/creditCardBinding', true],
  ['/member/creditCardBinding', '/member/creditCardBinding/addCreditCard', true],
  ['/member/creditCardBinding', '/serviceList', true],
  ['/member/addCreditCard', '/login', true],
])('card binding from "%s" to "%s" is over: %s', (previous, next, isOver) => {
  expect(isBindingOver(previous, next)).toBe(isOver)
})

/**
 * Passes both checks, so each case below fails only through the one field it changes.
 */
const complete = {
  IsReceivedGift: true,
  Name: '林怡君',
  Birthday: '1988-05-17 00:00:00',
  Gender: 'female',
  Email: 'a@example.com',
  MailNotify: false,
}

// An unset `MailNotify` or an empty e-mail address concerns the account alone; the other fields
// concern the profile alone.
it.each([
  [{}, false, false],
  [{ Birthday: '0001-01-01 00:00:00' }, true, false],
  [{ IsReceivedGift: undefined }, true, false],
  [{ Gender: '' }, true, false],
  [{ MailNotify: null }, false, true],
  [{ Email: '' }, false, true],
])('with %o, warns at the profile: %s, at the account: %s', (change, atProfile, atAccount) => {
  const info = { ...complete, ...change }
  expect([isProfileIncomplete(info), isAccountIncomplete(info, false)]).toEqual([atProfile, atAccount])
})

it('warns a guest member at the account', () => {
  expect(isAccountIncomplete(complete, true)).toBe(true)
})

// `local` is written as dev, and a mode without a mark, such as `prod`, adds nothing.
it('marks the version of every build but the production one', () => {
  const lines = ['prod', 'staging', 'local'].map((mode) => semanticVersioning('4.20.2', '', mode))
  expect(lines).toEqual(['V4.20.2', 'V4.20.2【staging】', 'V4.20.2【dev】'])
})
