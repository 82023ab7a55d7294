import { beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { $checkMembership, storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast, $errorAlert } from './dialogs/dialogs'
import { logout } from './logout'

vi.mock('./dialogs/dialogs')
vi.mock('./router/screens')

const store = useAppStore()

beforeEach(() => {
  vi.clearAllMocks()
  storeMembership({
    loginType: 1,
    AccessToken: 'a.b.c',
    accessTokenCheckVersion: '1',
    clientCreateDate: Date.now() - 1000,
    clientExpireDate: Date.now() + 600_000,
  })
  store.setLoginStatus()
  store.toggleOnLineType(1)
})

const unbind = '/v4/Authentication/apiLoginRemoveBind'

it.each([
  ['fails', () => refused(500001, 500)],
  ['sends an unreadable answer', () => ({ body: '<html>' })],
])('keeps the member signed in when the server %s, and says so', async (_, answer) => {
  fakeBackEnd({ [unbind]: answer })
  expect(await logout()).toBe(false)
  expect([store.loginType, $checkMembership()]).toEqual([1, true])
  expect($errorAlert).toHaveBeenCalledOnce()
})

it.each([
  ['has let go', () => success(null)],
  ['no longer knows the member', () => refused(401000)],
])('signs out for good once the server %s, even if nothing else can be loaded', async (_, answer) => {
  fakeBackEnd({ [unbind]: answer })
  expect(await logout()).toBe(true)
  expect([store.loginType, $checkMembership()]).toEqual([0, false])
  expect($errorAlert).not.toHaveBeenCalled()
})

it('leaves the households behind, and the member too when the server fails', async () => {
  const { to } = fakeBackEnd({})
  expect(await logout(true)).toBe(true)
  expect(to('/v3/Authentication/Logout')).toHaveLength(1)
  expect(to(unbind)).toEqual([])
  expect(store.loginType).toBe(0)
})

it('does nothing without a network', async () => {
  const { sent } = fakeBackEnd({})
  store.toggleOnLineType(0)
  expect(await logout()).toBe(false)
  expect([sent, store.loginType]).toEqual([[], 1])
  expect($disconnectionShowToast).toHaveBeenCalledOnce()
})
