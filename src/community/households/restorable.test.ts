import { afterAll, expect, it } from 'vitest'
import { storeMembership } from '@/backend/session/membership'
import { switchLanguage } from '@/i18n/messages'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { isShareable, restorableHouseholds } from './restorable'

afterAll(() => switchLanguage('zhTW'))

it.each(['zhTW', 'en'] as const)("keeps the senior club's households from being shared in %s", async (language) => {
  await switchLanguage(language)
  const names = ['Velmoor', 'Velmoor-接待中心', '晴川苑']
  expect(names.filter((community) => isShareable({ com_id: '18030501', community }))).toEqual(['晴川苑'])
})

it.each([
  ['has one', () => success([{ com_id: '1' }]), [{ com_id: '1' }]],
  ['has none', () => success(null), []],
  ['refuses', () => refused(400000, 200), []],
  ['fails', () => refused(500000, 500), undefined],
])("tells a host that %s apart from the other answers about the member's homes", async (_, answer, expected) => {
  storeMembership({
    loginType: 3,
    AccessToken: 'a',
    accessTokenCheckVersion: '1',
    clientCreateDate: 1,
    clientExpireDate: 9e15,
  })
  fakeBackEnd({ GetApiServiceAccountTabletByExternalMap: answer })
  expect(await restorableHouseholds()).toEqual(expected)
})
