/*
 * Checks that `hostWord` leaves words alone in Chinese, and that in English it translates the
 * listed ones but keeps an unlisted name.
 */
import { afterEach, expect, it } from 'vitest'
import { hostWord } from './hostWords'
import { switchLanguage } from './messages'

afterEach(() => switchLanguage('zhTW'))

it("translates the hosts' usual words, and only for English", async () => {
  const words = ['部分繳費', '次', '晴川苑', '']
  expect(words.map(hostWord)).toEqual(words)
  await switchLanguage('en')
  expect(words.map(hostWord)).toEqual(['Partly paid', '', '晴川苑', ''])
})
