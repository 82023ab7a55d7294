/*
 * Checks how order phones and dates are shown, missing values included.
 */
import { expect, it } from 'vitest'
import { formatOrderDate, formattedPhone } from './orderDetail'

// A country code replaces the leading 0, so 0912345678 becomes 912345678 behind (+886). A missing
// phone stays empty even with a code.
it.each([
  ['0912345678', '+886', true, '(+886) 912***678'],
  ['0912345678', '+886', false, '(+886) 912345678'],
  ['0912345678', '', true, '0912***678'],
  [null, '+886', true, ''],
])('shows the phone %s with the country code "%s", masked: %s', (phone, code, isMasked, shown) => {
  expect(formattedPhone(phone, code, isMasked)).toBe(shown)
})

it.each([
  ['2024-05-03 14:30:00', '2024/05/03 週五 14:30'],
  ['0001-01-01 00:00:00', ''],
  ['0001-01-01T00:00:00', ''],
  ['', ''],
  [null, ''],
])('shows the date %s as "%s"', (date, shown) => {
  expect(formatOrderDate(date, 'yyyy/MM/dd 週W HH:mm')).toBe(shown)
})
