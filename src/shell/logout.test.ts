/*
 * Signs a member out through logout against a faked server, and compares its result with the
 * sign-in state that is left and with what the user is told. The cases turn on how the session
 * ended. If the server let go of it, the phone signs out. If the server no longer knows it, giving
 * up the households also takes a new device code. While the session may still be alive, the member
 * stays signed in.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { $getLocalStorageControl, updateDeviceRecord } from '@/base/deviceRecord'
import { onAppEvent } from '@/base/events'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { $checkMembership, readMembership, storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { storeCommunityList } from '@/backend/store/communities'
import { $disconnectionShowToast, showFailedSignOut } from './dialogs/dialogs'
import { logout } from './logout'

vi.mock('./dialogs/dialogs')
vi.mock('./router/screens')

const store = useAppStore()

beforeEach(() => {
  vi.clearAllMocks()
  // Each test starts with a session that has ten minutes left and no RefreshToken; tests about
  // renewal add one.
  storeMembership({
    loginType: 1,
    AccessToken: 'a.b.c',
    accessTokenCheckVersion: '1',
    clientCreateDate: Date.now() - 1000,
    clientExpireDate: Date.now() + 600_000,
  })
  store.setLoginStatus()
  // While this is 0, logout gives up before its first request.
  store.onLineType = 1
})

const unbind = '/v4/Authentication/apiLoginRemoveBind'
const leave = '/v3/Authentication/Logout'

const live = { id: '1', community: '晴川苑', default_community: true }

/**
 * fetch rejects with a TypeError when no response arrives. The return type never lets this be used
 * wherever an answer is expected.
 */
function lose(): never {
  throw new TypeError('Failed to fetch')
}

describe.each([
  ['with', true],
  ['without', false],
])('%s households', (_, withHouseholds) => {
  it.each([
    ['fails', () => refused(500001, 500)],
    ['refuses with status 200', () => refused(400000, 200)],
    ['sends an unreadable answer', () => ({ body: '<html>' })],
    ["doesn't answer", lose],
  ])('the member stays signed in when the server %s, and is told', async (_, answer) => {
    storeCommunityList([live])
    store.setComInfo()
    // Both endpoints fail alike because the flag decides which one is called: Logout with
    // households, apiLoginRemoveBind without.
    fakeBackEnd({ [unbind]: answer, [leave]: answer })
    expect(await logout(withHouseholds)).toBe(false)
    expect([store.loginType, $checkMembership(), store.comInfo]).toEqual([1, true, [live]])
    expect(showFailedSignOut).toHaveBeenCalledOnce()
  })
})

it('tells a failure once if the host can neither end the session nor renew it', async () => {
  storeMembership({ ...readMembership(), RefreshToken: 'refresh' })
  const alsoTold = vi.fn()
  const stop = onAppEvent('memberTokenRefreshFailed', alsoTold)
  // The session can't be renewed, but it hasn't been given up either: $checkMembership still
  // holds, so endSession passes the failure on and logout reports it. The event would tell the
  // same failure a second time.
  fakeBackEnd({ [unbind]: () => refused(401000), '/Authentication/RefreshToken': () => refused(500001, 500) })
  expect(await logout()).toBe(false)
  stop()
  expect([showFailedSignOut, alsoTold].map((tell) => vi.mocked(tell).mock.calls.length)).toEqual([1, 0])
})

it.each([true, false])('gives up households that have yet to move to this phone, with households: %s', async (all) => {
  localStorage.setItem('formerDeviceCode', 'former')
  fakeBackEnd({ [unbind]: () => success(null), [leave]: () => success(null) })
  expect(await logout(all)).toBe(true)
  expect(localStorage.getItem('formerDeviceCode')).toBeNull()
})

it.each([
  ['has let go', () => success(null)],
  ['no longer knows the member', () => refused(401000)],
])('signs out for good once the server %s, even if nothing else can be loaded', async (_, answer) => {
  // On 401000 the membership without a RefreshToken lapses, so endSession takes the session as
  // ended instead of failing.
  fakeBackEnd({ [unbind]: answer })
  expect(await logout()).toBe(true)
  expect([store.loginType, $checkMembership()]).toEqual([0, false])
  expect(showFailedSignOut).not.toHaveBeenCalled()
})

describe('with an access token that has run out', () => {
  const renewed = {
    AccessToken: 'new.b.c',
    RefreshToken: 'new',
    CreateDate: '2026-01-01',
    AccessTokenExpireDate: '2026-01-02',
  }
  // Accepts nothing but the renewed token, so Logout is sent twice: a.b.c gets 401000, then
  // new.b.c succeeds.
  const letGo = ({ headers }: { headers: Record<string, string> }) =>
    headers.harvoauth?.endsWith('new.b.c') ? success(null) : refused(401000)

  beforeEach(() => storeMembership({ ...readMembership(), loginType: 1, RefreshToken: 'old' }))

  it('signs out on the server with a new one', async () => {
    const { to } = fakeBackEnd({ [leave]: letGo, RefreshToken: () => success(renewed) })
    expect(await logout(true)).toBe(true)
    // No ValidDevice request: the server has ended the session itself, so the phone needs no new
    // device code.
    expect([to(leave).length, to('ValidDevice').length, $checkMembership()]).toEqual([2, 0, false])
  })

  it('keeps the member signed in while the host can give no new one', async () => {
    fakeBackEnd({
      [leave]: letGo,
      RefreshToken: () => refused(500001, 500),
      // A new device code could be had here, so the sign-out fails solely because the membership
      // still stands.
      ValidDevice: () => success({ DeviceSn: 'x' }),
    })
    expect(await logout(true)).toBe(false)
    expect([store.loginType, $checkMembership()]).toEqual([1, true])
    expect(showFailedSignOut).toHaveBeenCalledOnce()
  })
})

describe('the households', () => {
  const code = () => $getLocalStorageControl('code')

  beforeEach(() => {
    updateDeviceRecord({ code: 'former', register: 'yes' })
    storeCommunityList([live])
    store.setComInfo()
  })

  it('are gone from this phone at once, whatever else can be loaded', async () => {
    fakeBackEnd({ [leave]: () => success(null) })
    expect(await logout(true)).toBe(true)
    expect([store.loginType, store.comInfo, code()]).toEqual([0, [], 'former'])
  })

  it('do not come back from a device code that the phone had before, and leave no record', async () => {
    const records = ['formerDeviceCode', 'defaultCommunityService', 'disasterAlert', 'informationStationUnread']
    for (const key of records) localStorage.setItem(key, 'true')
    fakeBackEnd({ [leave]: () => success(null) })
    await logout(true)
    expect(records.filter((key) => localStorage.getItem(key))).toEqual([])
  })

  it('stay with the former device code when the server no longer knows the session, whatever else fails', async () => {
    // The first Logout request is lost and the next finds the session unknown, so the way out is a
    // new device code.
    const answers = [lose, () => refused(401000)]
    updateDeviceRecord({ AuthorizationToken: 'of-former' })
    const { to } = fakeBackEnd({
      [leave]: () => answers.shift()?.() ?? lose(),
      ValidDevice: () => success({ DeviceSn: 'new' }),
      CommunityUserAccessToken: () => refused(500000, 502),
      // The households still answer to the former device's token; if the reload used it, they
      // would come back into comInfo.
      GetUserCommunityList: ({ headers }) =>
        headers.harvoauth?.endsWith('of-former') ? success([live]) : refused(401000),
    })
    expect(await logout(true)).toBe(true)
    const asked = to('GetUserCommunityList').length
    // The reload goes on after logout has resolved. Waiting for one more list request, and then
    // for its answer, makes the check below cover it.
    await vi.waitFor(() => expect(to('GetUserCommunityList').length).toBeGreaterThan(asked))
    await flushPromises()
    expect([store.loginType, store.comInfo, code()]).toEqual([0, [], 'new'])
  })

  it('keep the member signed in while the phone can get no new code either', async () => {
    // registerAgain gets no code, so endSession throws before $logout runs and the local list is
    // left as it was.
    fakeBackEnd({ [leave]: () => refused(401000) })
    expect(await logout(true)).toBe(false)
    expect([store.loginType, store.comInfo]).toEqual([1, [live]])
  })
})

it('does nothing without a network', async () => {
  const { sent } = fakeBackEnd({})
  store.onLineType = 0
  expect(await logout()).toBe(false)
  expect([sent, store.loginType]).toEqual([[], 1])
  expect($disconnectionShowToast).toHaveBeenCalledOnce()
})
