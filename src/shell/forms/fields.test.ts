/*
 * Checks the phone helpers chained as `fullPhone(cleanPhone(typed))`, with the validator deciding
 * what counts as a mobile number.
 */
import { expect, it } from 'vitest'
import { $validPhoneNumber } from '@/base/validators'
import { cleanPhone, fullPhone, joinPhone, maskedPhone } from './fields'

// '+886 912 345 678' loses its separators and 886, leaving nine digits that start with 9, so a 0
// goes in front. '09123456789' is cut to ten digits.
it.each([
  ['0912345678', '0912345678'],
  ['912345678', '0912345678'],
  ['0912 345-678', '0912345678'],
  ['+886 912 345 678', '0912345678'],
  ['886912345678', '0912345678'],
  ['09123456789', '0912345678'],
])('reads the phone number %s as %s', (typed, account) => {
  expect(fullPhone(cleanPhone(typed))).toBe(account)
  expect($validPhoneNumber(account)).toBe(true)
  expect(maskedPhone(account)).toBe('0912***678')
})

it('masks a landline number too', () => expect(maskedPhone('022550088')).toBe('0225***88'))

// '88612345' keeps its 886, since the prefix is dropped only before 9 or 09.
it.each(['0812345678', '9123456789', '0223456789', '88612345'])('refuses %s', (typed) => {
  expect($validPhoneNumber(fullPhone(cleanPhone(typed)))).toBe(false)
})

it('keeps the extension of a number that was pasted with separators', () => {
  expect(joinPhone('04-2225-1234 #567')).toBe('0422251234#567')
})
