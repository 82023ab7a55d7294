/*
 * Checks the date text in both languages, with and without the time, and that unusable input gives
 * an empty string.
 */
import { expect, it } from 'vitest'
import { switchLanguage } from '@/i18n/messages'
import { orderDate } from './orderDate'

it('names the weekday in the language of the app', async () => {
  const date = '2026-03-01 09:30:00'
  expect(orderDate(date, { time: true })).toBe('2026/03/01 週日 09:30')
  // Switched back below, so that later tests start in Chinese.
  await switchLanguage('en')
  expect(orderDate(date)).toBe('2026/03/01 Sun')
  await switchLanguage('zhTW')
})

it.each([null, undefined, '', 'soon', NaN])('gives nothing for %j', (date) => expect(orderDate(date)).toBe(''))
