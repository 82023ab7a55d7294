/*
 * Runs each validator over texts it must accept and texts it must refuse.
 */
import { expect, it } from 'vitest'
import {
  $checkCarrierFormat,
  $checkCNWord,
  $checkNoSpecialLetter,
  $checkNumber,
  $checkTaxIdNumber,
  $isJson,
  $validateEmail,
  $validPhoneNumber,
} from './validators'

// The tax number 10458574 has the digit sums 1+0+4+1+8+1+10+4 = 29; counting the 10 as 1 gives 20,
// which 5 divides. For 10458575 the total is 30, and counting the 10 as 0 gives 20.
it.each([
  [$checkNumber, ['0', '0912'], ['', '09 12', '１２']],
  [$checkCNWord, ['abc123'], ['', 'abc|123', '密碼123']],
  [$checkNoSpecialLetter, ['B 棟 12 樓之 3', 'Ａ-1（後門）'], ['', '一樓!', '<b>']],
  [$validateEmail, ['yi.jun@mail.example.com', 'YIJUN@EXAMPLE.TW'], ['', 'yijun@example', 'yi jun@example.com']],
  [$validPhoneNumber, ['0912345678', '912345678', '886912345678'], ['0812345678', '09123456789', '']],
  [$checkCarrierFormat, ['/ABC1234', '/AB12+C3'], ['/AB/1234', 'ABC12345', '/ABC123', '/ABC12中4']],
  // The last valid one holds only because its seventh digit, a 7, may count as 1.
  [$checkTaxIdNumber, ['04595257', '10458575', '10458574'], ['04595258', '1234567', '0459525A', '']],
  [$isJson, ['{}', '"text"', '3'], ['', '{', 'text']],
])('%o', (check, valid, invalid) => {
  // Filtering before comparing makes a failure list the misjudged texts themselves.
  expect(valid.filter((text) => !check(text))).toEqual([])
  expect(invalid.filter((text) => check(text))).toEqual([])
})
