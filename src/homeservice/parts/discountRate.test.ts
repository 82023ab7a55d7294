/*
 * Checks that zhTW keeps the server's rates and English turns 8.8 into 100 − 88 = 12.
 */
import { afterEach, expect, it } from 'vitest'
import { switchLanguage } from '@/i18n/messages'
import { discountRate } from './discountRate'

afterEach(() => switchLanguage('zhTW'))

it('is the percentage taken off in English', async () => {
  const rates = [9, 8.8, 85]
  expect(rates.map(discountRate)).toEqual(rates)
  await switchLanguage('en')
  expect(rates.map(discountRate)).toEqual([10, 12, 15])
})
