import { afterAll, expect, it } from 'vitest'
import { switchLanguage } from '@/i18n/messages'
import { isShareable } from './restorable'

afterAll(() => switchLanguage('zhTW'))

it.each(['zhTW', 'en'] as const)("keeps the senior club's households from being shared in %s", async (language) => {
  await switchLanguage(language)
  const names = ['Velmoor', 'Velmoor-接待中心', '晴川苑']
  expect(names.filter((community) => isShareable({ com_id: '18030501', community }))).toEqual(['晴川苑'])
})
