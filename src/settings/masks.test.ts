/*
 * Pins down the exact text of masked addresses, phone numbers and ids, including empty input.
 */
import { expect, it } from 'vitest'
import { accountPhone, maskedEmail, maskedId, maskedRecipient } from './masks'

// As many stars as hidden characters: a name of 10 letters keeps 2 and gets 8.
it.each([
  ['', ''],
  ['a@example.com', 'a@example.com'],
  ['ab@example.com', 'ab@example.com'],
  ['abc@example.com', 'ab*@example.com'],
  ['abcdefghij@example.com', 'ab********@example.com'],
])('masks the address "%s"', (address, masked) => expect(maskedEmail(address)).toBe(masked))

it.each([
  [{ PhoneAccount: '0912345678', CountryCode: '+886' }, true, '+886912***678'],
  [{ PhoneAccount: '0912345678', CountryCode: '+886' }, false, '+886912345678'],
  [{ PhoneAccount: '0912345678' }, true, '0912***678'],
  [{ CountryCode: '+886' }, true, ''],
])('shows the account %o, masked: %s', (info, isMasked, shown) => expect(accountPhone(info, isMasked)).toBe(shown))

it('masks the recipient of a code and a device code', () => {
  expect(maskedRecipient('0900123456')).toBe('+886-900***456')
  // The number of stars is fixed: 16 characters less 5 at each end hide 6 behind 5 stars.
  expect(maskedId('ABCDEFGH12345678', 5)).toBe('ABCDE*****45678')
})
