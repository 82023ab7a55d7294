/*
 * Runs completeSignIn against a fake back end and checks what is left in the store, in
 * localStorage and among the requests sent. Tests share one store, so before each of them
 * localStorage is emptied and the login status read again. The later group first lets a session
 * expire, then signs in the same member, another one or a former visitor. Who counts as the same
 * is decided by the id inside the access token.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { $getLocalStorage, $setLocalStorage } from '@/base/storage'
import { openInAppBrowser } from '@/device/inAppBrowser/inAppBrowser'
import { fakeBackEnd, refused, success } from '../fakeBackEnd'
import { readMembership, storeMembership } from './membership'
import { completeSignIn } from './signIn'
import { endExpiredSession } from './signOut'
import { useAppStore } from '../store/appStore'
import { storeCommunityList } from '../store/communities'

const store = useAppStore()
/**
 * Only the middle part carries data, the member's id as Base64 JSON. Different ids therefore make
 * different members, while a change to the last part leaves the member the same.
 */
const tokenOf = (id: string) => `head.${btoa(JSON.stringify({ ServiceAccountAId: id }))}.signature`
const tokens = {
  AccessToken: tokenOf('yijun'),
  RefreshToken: 'refresh',
  CreateDate: '2020-01-01 10:00:00',
  AccessTokenExpireDate: '2020-01-01 12:00:00',
  RefreshTokenExpireDate: '2020-03-01 10:00:00',
}

beforeEach(() => {
  localStorage.clear()
  store.setLoginStatus()
})

// The server's dates lie in 2020, so only their distance can be used on the phone's clock: 10:00
// to 12:00 is two hours, or 7,200,000 ms between clientCreateDate and clientExpireDate.
it('signs a phone member in, whatever the server thinks the time is', async () => {
  fakeBackEnd({
    '/Account/PersonalInfo': () => success({ Name: '林怡君' }),
    '/Profile/GetProfileInfo': () => success({ pinfo: { a_uid: 1 } }),
  })
  await completeSignIn(tokens, { traces: { email: 'yijun.lin@example.com', picture: '' } })
  const record = readMembership()
  expect(record).toMatchObject({ ...tokens, loginType: 3, personalInfo: { Name: '林怡君' } })
  expect(Number(record?.clientExpireDate) - Number(record?.clientCreateDate)).toBe(2 * 3_600_000)
  expect([store.loginType, store.personalInfo?.Name]).toEqual([3, '林怡君'])
  expect([$getLocalStorage('accountMail'), localStorage.getItem('profile_pic')]).toEqual([
    'yijun.lin@example.com',
    null,
  ])
})

// Both profile requests get the same bad answer. completeSignIn waits for them with
// Promise.allSettled, after the record has been stored, so neither an error nor a refusal undoes
// the sign-in.
it.each([
  ['fails', () => refused(500001, 500)],
  ['says no in a polite way', () => ({ body: { Status: 0, Data: null, ErrorMessage: null } })],
])('finishes the sign-in when the server %s in the middle of it', async (_, answer) => {
  fakeBackEnd({ '/Account/PersonalInfo': answer, '/Profile/GetProfileInfo': answer })
  await completeSignIn(tokens)
  expect([store.loginStatus, readMembership()?.loginType]).toEqual([true, 3])
})

// The back end supplies no personal data here, so a name in the store afterwards could only be the
// former member's.
it('leaves nothing of the member before', async () => {
  const traces = ['ChatAuth', 'profileInfo', 'accountMail', 'deviceName']
  storeMembership({ ...tokens, loginType: 3, AccessToken: tokenOf('zhihao'), personalInfo: { Name: '張志豪' } })
  for (const key of traces) $setLocalStorage(key, '{"of":"zhihao"}')
  store.setLoginStatus()
  fakeBackEnd({})
  await completeSignIn(tokens)
  expect(traces.filter((key) => localStorage.getItem(key))).toEqual([])
  expect([store.loginType, store.personalInfo]).toEqual([3, null])
})

// With no record stored, completeSignIn only closes the web pages and doesn't run removeMember,
// which would clear the member state as well. The flag is reset by hand at the end because the
// store outlives the test.
it('closes the web pages of the visitor before, who could be signed in there, but keeps the order', async () => {
  const visited = openInAppBrowser('https://host.test')
  const close = vi.spyOn(visited, 'close')
  store.addBrowserInstance(visited)
  store.servicePageOpen = true
  fakeBackEnd({})
  await completeSignIn(tokens)
  expect([close.mock.calls.length, store.browserInstances, store.servicePageOpen]).toEqual([1, [], true])
  store.servicePageOpen = false
})

describe('after an expired session', () => {
  const homes = [{ id: '1', community: '晴川苑', default_community: true }]
  const belongings = ['formerDeviceCode', 'chatDrafts', 'recentUseCards']
  // Gives the number of homes, then the stored belongings. Each belonging is stored with its own
  // key as the value, so the expected lists can be written with the key names.
  const left = () => [store.comInfo?.length, ...belongings.map((key) => localStorage.getItem(key))]
  const all = [1, ...belongings]
  const onlyHomes = [1, 'formerDeviceCode', null, null]
  const none = [0, null, null, null]
  // Stands for the second sign-in, needed because taking the homes off ends the first session. The
  // added 2 lands in the last part of the token: still zhihao, but distinguishable from the first
  // token.
  const again = vi.fn(() => Promise.resolve({ ...tokens, AccessToken: `${tokenOf('zhihao')}2` }))
  const leave = '/v3/Authentication/Logout'

  // Runs after the outer beforeEach, which has emptied the storage. Homes and belongings must be
  // there before the session ends, as endExpiredSession deletes the record but leaves these for
  // the member's return.
  beforeEach(() => {
    storeMembership({ ...tokens, loginType: 3 })
    storeCommunityList(homes)
    store.setComInfo()
    for (const key of belongings) localStorage.setItem(key, key)
    again.mockClear()
    endExpiredSession()
  })

  it('the same member finds the homes and everything else', async () => {
    const { to } = fakeBackEnd({})
    await completeSignIn(tokens, { again })
    expect([left(), to(leave)]).toEqual([all, []])
  })

  // A 401000 counts as success: the host ended that session with an earlier request whose response
  // never came. Either way the homes are forgotten and the second sign-in supplies the tokens that
  // are stored.
  it.each([
    ['', () => success(null)],
    [', also if an earlier response was lost', () => refused(401000)],
  ])('another one finds nothing, and the host hears of it%s', async (_, answer) => {
    const { to } = fakeBackEnd({ [leave]: answer })
    const signIn = completeSignIn({ ...tokens, AccessToken: tokenOf('zhihao') }, { again })
    // The call has run up to its first await, the request that takes the homes off. A record
    // stored this early would let somebody in while the homes of another member are still on the
    // phone.
    expect(readMembership()).toBeNull() // until the homes have gone
    await signIn
    expect([left(), readMembership()?.AccessToken]).toEqual([none, `${tokenOf('zhihao')}2`])
    // The first token has to authorise this request, since the second sign-in only happens after
    // it.
    expect(to(leave)[0]?.headers.harvoauth).toBe(`CommunityUserToken ${tokenOf('zhihao')}`)
  })

  // Any failure other than 401000 is thrown before the homes are forgotten and before the second
  // sign-in. The mark of the expired session stays too, so the next attempt meets the same check.
  it('another one is not signed in while the homes can not be taken off', async () => {
    fakeBackEnd({ [leave]: () => refused(500000, 500) })
    await expect(completeSignIn({ ...tokens, AccessToken: tokenOf('zhihao') }, { again })).rejects.toThrow()
    expect([left(), readMembership(), again.mock.calls]).toEqual([all, null, []])
  })

  // The visitor's record makes hasHomesOfAnother false, so homes and former device codes stay.
  // Drafts and card numbers go nevertheless, because settleExpiredSession compares only the member
  // digests for those.
  it('a visitor keeps the homes, also when signing in later', async () => {
    fakeBackEnd({})
    storeMembership({ loginType: 0 })
    await completeSignIn({ ...tokens, AccessToken: tokenOf('zhihao') })
    expect(left()).toEqual(onlyHomes)
  })

  // Login type 1 sets returnsAsAnother, as the phone account has a different id. The homes are
  // kept for that reason, but the unequal digest still removes the drafts and card numbers.
  it('an older Google member, who can only come back with a phone account, finds the homes', async () => {
    const { to } = fakeBackEnd({})
    storeMembership({ ...tokens, loginType: 1 })
    endExpiredSession()
    await completeSignIn({ ...tokens, AccessToken: tokenOf('her phone account') }, { again })
    expect([left(), to(leave)]).toEqual([onlyHomes, []])
  })
})

// The check for an access token comes before any clearing, so a useless answer leaves the current
// member signed in.
it('does not replace the member with an answer that has no tokens', async () => {
  storeMembership({ ...tokens, loginType: 3 })
  fakeBackEnd({})
  await expect(completeSignIn({ ...tokens, AccessToken: '' })).rejects.toThrow()
  expect(readMembership()).toMatchObject(tokens)
})

it('signs in on a phone that can not keep the record, until the session ends', async () => {
  fakeBackEnd({ '/Account/PersonalInfo': () => success({ Name: '林怡君' }) })
  // Every write fails and every read finds nothing, so whatever the app still knows about the
  // member during this test is held in memory.
  const setItem = () => {
    throw new DOMException('full', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { setItem, getItem: () => null, removeItem: () => undefined })
  await completeSignIn(tokens)
  expect(store.personalInfo?.Name).toBe('林怡君')
  endExpiredSession()
  expect([store.loginType, readMembership()]).toEqual([null, null])
  vi.unstubAllGlobals()
})
