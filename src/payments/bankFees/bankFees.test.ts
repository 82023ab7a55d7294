/*
 * Checks that a closed bank fee service is told apart from a failed request, and that a fee's
 * status follows its payment flag and due date.
 */
import { expect, it } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { feeStatus, readBankFees } from './bankFees'

it.each([null, { is_mm_fee: 0 }, { is_mm_fee: '0' }])('the service is closed for %j', async (summary) => {
  const { sent } = fakeBackEnd({ BankFeeMain: () => success(summary) })
  expect(await readBankFees('1')).toEqual({ main: null, fees: [] })
  // The summary alone was requested: a closed service must not lead to a request for the list.
  expect(sent).toHaveLength(1)
})

it.each(['BankFeeMain', 'BankFeeList'])('an error with HTTP 200 from %s is not "no bills"', async (path) => {
  // For 'BankFeeMain' the later key replaces the success answer, so the summary itself is refused.
  fakeBackEnd({ BankFeeMain: () => success({ is_mm_fee: '1' }), [path]: () => refused(500000, 200) })
  await expect(readBankFees('1')).rejects.toMatchObject({ status: 200 })
})

it.each([
  ['1', '2026/01/01', 'paid'],
  ['0', '2026/01/01', 'overdue'],
  [0, '2026/01/15', 'not-overdue'],
  [0, '2026-02-01', 'not-overdue'],
])('is_payment %j, due %s: %s', (is_payment, due_date, status) => {
  expect(feeStatus({ is_payment, due_date }, Date.parse('2026/01/15 12:00'))).toBe(status)
})
