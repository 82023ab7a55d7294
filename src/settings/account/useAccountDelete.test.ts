/*
 * Plays through a deletion whose first response is lost and whose access token has expired by the
 * second try. What the fake host answers to the token renewal then decides the outcome: an unclear
 * failure, a new token, or a refusal. Each test compares the number of deletion requests, the
 * stored login type and the alerts shown.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { memberRecord, readMembership, storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { useAccountDelete } from './useAccountDelete'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/base/analytics')

const tokens = (name: string) => ({
  AccessToken: `${name}-access`,
  RefreshToken: `${name}-refresh`,
  CreateDate: new Date().toISOString(),
  AccessTokenExpireDate: new Date(Date.now() + 600_000).toISOString(),
  RefreshTokenExpireDate: '2099-01-01',
})

// Starts each test signed in with the "old" tokens and login type 3, and answers the confirmation
// with yes.
beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  const record = memberRecord(tokens('old'), { loginType: 3, version: '1' })
  storeMembership({ ...record, clientCreateDate: Date.now() - 1000 })
  useAppStore().setLoginStatus()
  vi.mocked($confirm).mockResolvedValue(true)
})

const deletion = 'DeleteAccountByCheckEcHasProcessOrder'

/** The first request never arrives; by the second one, the access token has run out. */
async function deleteAccount(renewal: () => { status?: number; body: unknown }) {
  let requests = 0
  const { to } = fakeBackEnd({
    [deletion]({ headers }) {
      // A thrown TypeError is what fetch gives when no response arrives, so the caller can't know
      // whether the deletion was carried out.
      if (!requests++) throw new TypeError('Failed to fetch')
      return headers.harvoauth?.endsWith('new-access') ? success(null) : refused(401000)
    },
    RefreshToken: renewal,
  })
  // The composable sets up a watcher, so it runs in an effect scope in place of a component.
  await effectScope()
    .run(() => useAccountDelete(ref(true)))
    ?.confirmDelete()
  return {
    sent: to(deletion).length,
    loginType: readMembership()?.loginType,
    said: vi.mocked($alert).mock.calls.flat(),
  }
}

it.each([
  ['fails', () => refused(500000, 500)],
  ['fails with HTTP 200', () => refused(500000, 200)],
  ['sends an unreadable answer', () => ({ body: '<html>' })],
])('calls no account deleted while the host that should renew the token %s', async (_, renewal) => {
  // Two requests: the lost one and the one refused for its token. The member stays signed in, as
  // nothing proves the deletion.
  expect(await deleteAccount(renewal)).toEqual({ sent: 2, loginType: 3, said: [] })
})

it('sends the deletion again with a new token, if the account lives', async () => {
  const result = await deleteAccount(() => success(tokens('new')))
  // The third request carries the new token and succeeds, which ends the session with login type
  // 0.
  expect(result).toEqual({ sent: 3, loginType: 0, said: ['會員帳號已刪除'] })
})

it('knows that the account is deleted when the host refuses to renew its token', async () => {
  const result = await deleteAccount(() => refused(401000))
  expect(result).toEqual({ sent: 2, loginType: 0, said: ['會員帳號已刪除'] })
})
