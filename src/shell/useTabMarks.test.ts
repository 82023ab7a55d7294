/*
 * Checks that the two tab marks follow the member: both appear after a signed-in member's checks,
 * and answers that come after signing out are dropped. Only the endpoints are mocked; store,
 * membership record and sign-out are the real ones.
 */
import { expect, it, vi } from 'vitest'
import { accountCheckServiceAccountOrdersHasNotReadAndQuotedPrice } from '@/backend/endpoints/account'
import { gameGiftRecordUnfilledExists } from '@/backend/endpoints/games'
import { storeMembership } from '@/backend/membership'
import { $logout } from '@/backend/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { useTabMarks } from './useTabMarks'

vi.mock('@/backend/endpoints/account')
vi.mock('@/backend/endpoints/games')

const answer = <T>(Data: T) => ({
  status: 200,
  headers: new Headers(),
  data: { Status: 1, Data, ErrorMessage: null },
})

it('marks what is new for the member who asked, not for the next one', async () => {
  const store = useAppStore()
  vi.mocked(accountCheckServiceAccountOrdersHasNotReadAndQuotedPrice).mockResolvedValue(answer(true))
  vi.mocked(gameGiftRecordUnfilledExists).mockResolvedValue(answer({ AnyUnfilled: true }))
  const marks = useTabMarks()
  const check = () => Promise.all([marks.checkOrderIsQuotedAndUnread(), marks.checkHasNotFillGameGiftInfo()])
  const shown = () => [store.hasOrderIsQuotedAndUnread, store.hasNotFillGameGiftInfo]

  // Only the middle part of the token is filled: base64 of JSON with the account id.
  storeMembership({ loginType: 3, AccessToken: `.${btoa('{"ServiceAccountAId":"1"}')}.` })
  store.setLoginStatus()
  await check()
  expect(shown()).toEqual([true, true])

  // Left pending until `$logout` has run, so that the answers arrive when the member has gone.
  const asked = check()
  $logout()
  await asked
  expect(shown()).toEqual([null, false])
})
