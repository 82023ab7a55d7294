/*
 * Runs both mark checks against a stubbed fetch that reports something new each time, first for a
 * member who stays and then for one who signs out before the answers arrive.
 */
import { expect, it, vi } from 'vitest'
import { storeMembership } from '@/backend/session/membership'
import { $logout } from '@/backend/session/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { checkHasNotFillGameGiftInfo, checkOrderIsQuotedAndUnread } from './useTabMarks'

const backEnd = (url: string) =>
  Promise.resolve(Response.json({ Status: 1, Data: url.includes('/Game/') ? { AnyUnfilled: true } : true }))

it('marks what is new for the member who asked, not for the next one', async () => {
  const store = useAppStore()
  vi.stubGlobal('fetch', backEnd)
  const check = () => Promise.all([checkOrderIsQuotedAndUnread(), checkHasNotFillGameGiftInfo()])
  const shown = () => [store.hasOrderIsQuotedAndUnread, store.hasNotFillGameGiftInfo]

  storeMembership({
    loginType: 3,
    AccessToken: `.${btoa('{"ServiceAccountAId":"1"}')}.`,
    accessTokenCheckVersion: '1',
    clientCreateDate: Date.now() - 1000,
    clientExpireDate: Date.now() + 600_000,
  })
  store.setLoginStatus()
  await check()
  expect(shown()).toEqual([true, true])

  // Both checks have passed their login test when $logout runs. Their late answers must not turn
  // the cleared marks, null and false, back to true.
  const asked = check()
  $logout()
  await asked
  expect(shown()).toEqual([null, false])
})
