/*
 * Checks which community names may be shared with family members, and that a plain refusal counts
 * as an empty list of restorable households without an alert.
 */
import { flushPromises } from '@vue/test-utils'
import { afterAll, expect, it, vi } from 'vitest'
import { fakeBackEnd, refused } from '@/backend/fakeBackEnd'
import { storeMembership } from '@/backend/session/membership'
import { switchLanguage } from '@/i18n/messages'
import { $alert } from '@/shell/dialogs/dialogs'
import { isShareable, restorableHouseholds } from './restorable'

vi.mock('@/shell/dialogs/dialogs')
// The language is shared state that the first test changes, so it is put back at the end.
afterAll(() => switchLanguage('zhTW'))

it.each(['zhTW', 'en'] as const)("keeps the senior club's households from being shared in %s", async (language) => {
  await switchLanguage(language)
  const names = ['Velmoor', 'Velmoor-接待中心', '晴川苑']
  // All three names get the same id, so only the name can decide.
  expect(names.filter((community) => isShareable({ com_id: '18030501', community }))).toEqual(['晴川苑'])
})

it('says so when nobody can tell whether there are households to restore', async () => {
  storeMembership({
    loginType: 3,
    AccessToken: 'a.b.c',
    accessTokenCheckVersion: '1',
    clientCreateDate: 1,
    clientExpireDate: Date.now() + 600_000,
  })
  fakeBackEnd({ GetApiServiceAccountTabletByExternalMap: () => refused(400000, 200) })
  expect(await restorableHouseholds()).toEqual([])
  // Lets pending promise callbacks run first; an alert raised late would otherwise go unnoticed.
  await flushPromises()
  expect($alert).not.toHaveBeenCalled()

  fakeBackEnd({ GetApiServiceAccountTabletByExternalMap: () => refused(500001, 500) })
  expect(await restorableHouseholds()).toEqual([])
  await flushPromises()
  expect($alert).toHaveBeenCalledOnce()
})
