/*
 * Checks that zhTW keeps the server's rates and English turns 8.8 into 88 % to pay.
 */
import { afterEach, expect, it } from 'vitest'
import { switchLanguage } from '@/i18n/messages'
import { payRate } from './payRate'

afterEach(() => switchLanguage('zhTW'))

it('is the percentage to pay in English', async () => {
  const rates = [9, 8.8, 85]
  expect(rates.map(payRate)).toEqual(rates)
  await switchLanguage('en')
  expect(rates.map(payRate)).toEqual([90, 88, 85])
})
