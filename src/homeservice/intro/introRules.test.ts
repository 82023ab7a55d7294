/*
 * Pins down how counts are shortened, prices told from texts and redirection addresses built.
 */
import { expect, it, onTestFinished } from 'vitest'
import { switchLanguage } from '@/i18n/messages'
import { formatNumber, priceOf, redirectionAddress } from './introRules'

it('shortens counts from ten thousand on', async () => {
  expect([0, 9999, 10_000, 29_999].map(formatNumber)).toEqual(['0', '9,999', '1萬+', '2萬+'])
  await switchLanguage('en')
  // The language is shared state, so it is put back even if the expectation below fails.
  onTestFinished(() => switchLanguage('zhTW'))
  expect(formatNumber(29_999)).toBe('20,000+')
})

it('tells prices from texts', () => {
  // Zero is a price, but null and the empty text aren't, although `Number` would turn both into 0.
  expect([1680, '1680', 0, '現場報價', '', null].map(priceOf)).toEqual([1680, 1680, 0, undefined, undefined, undefined])
})

const form = 'https://docs.google.com/forms/d/1/viewform?entry.1='
/**
 * Holds the form's address only in its query, so the phone number must not be appended.
 */
const lookalike = `https://evil.example/?next=${form}`

it.each([
  [form, 6, '0912', `${form}0912`],
  [form, 6, undefined, form],
  [form, 1, '0912', form],
  [lookalike, 6, '0912', lookalike],
  ['javascript:alert(1)//http', 6, '0912', undefined],
  ['see http', 1, '', undefined],
  [null, 1, '', undefined],
])('the redirection %s of category %i, for the phone %s, opens %s', (uri, category, phone, address) => {
  expect(redirectionAddress(uri, category, phone)).toBe(address)
})
