import { beforeEach, expect, it, vi } from 'vitest'
import { $getLocalStorage, $setLocalStorage } from '@/base/storage'
import { openInAppBrowser } from '@/device/inAppBrowser/inAppBrowser'
import { fakeBackEnd, refused, success } from '../fakeBackEnd'
import { readMembership, storeMembership } from './membership'
import { completeSignIn } from './signIn'
import { $logout, endExpiredSession } from './signOut'
import { useAppStore } from '../store/appStore'

const store = useAppStore()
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

it('signs a phone member in, whatever the server thinks the time is', async () => {
  fakeBackEnd({
    '/Account/PersonalInfo': () => success({ Name: '林怡君' }),
    '/Profile/GetProfileInfo': () => success({ pinfo: { a_uid: 1 } }),
  })
  await completeSignIn(tokens, { email: 'yijun.lin@example.com', picture: '' })
  const record = readMembership()
  expect(record).toMatchObject({ ...tokens, loginType: 3, personalInfo: { Name: '林怡君' } })
  expect(Number(record?.clientExpireDate) - Number(record?.clientCreateDate)).toBe(2 * 3_600_000)
  expect([store.loginType, store.personalInfo?.Name]).toEqual([3, '林怡君'])
  expect([$getLocalStorage('accountMail'), localStorage.getItem('profile_pic')]).toEqual([
    'yijun.lin@example.com',
    null,
  ])
})

it.each([
  ['fails', () => refused(500001, 500)],
  ['says no in a polite way', () => ({ body: { Status: 0, Data: null, ErrorMessage: null } })],
])('finishes the sign-in when the server %s in the middle of it', async (_, answer) => {
  fakeBackEnd({ '/Account/PersonalInfo': answer, '/Profile/GetProfileInfo': answer })
  await completeSignIn(tokens)
  expect([store.loginStatus, readMembership()?.loginType]).toEqual([true, 3])
})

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

it('closes the web pages of the visitor before, who could be signed in there, but keeps the order', async () => {
  const visited = openInAppBrowser('https://host.test')
  const close = vi.spyOn(visited, 'close')
  store.addBrowserInstance(visited)
  store.setServicePage(true)
  fakeBackEnd({})
  await completeSignIn(tokens)
  expect([close.mock.calls.length, store.browserInstances, store.servicePageOpen]).toEqual([1, [], true])
  store.setServicePage(false)
})

it.each([
  ['has expired', endExpiredSession],
  ['was ended by the app', () => $logout({ forced: true })],
])('keeps homes that have yet to move for the member whose session %s, and for nobody else', async (_, end) => {
  fakeBackEnd({})
  for (const [next, homes] of [
    ['yijun', 'of yijun'],
    ['zhihao', null],
  ] as const) {
    storeMembership({ ...tokens, loginType: 3 })
    localStorage.setItem('formerDeviceCode', 'of yijun')
    end()
    await completeSignIn({ ...tokens, AccessToken: tokenOf(next) })
    expect(localStorage.getItem('formerDeviceCode')).toBe(homes)
  }
})

it('does not replace the member with an answer that has no tokens', async () => {
  storeMembership({ ...tokens, loginType: 3 })
  fakeBackEnd({})
  await expect(completeSignIn({ ...tokens, AccessToken: '' })).rejects.toThrow()
  expect(readMembership()).toMatchObject(tokens)
})

it('fails, and leaves the person signed out, when the phone can not keep the record', async () => {
  fakeBackEnd({ '/Account/PersonalInfo': () => success({ Name: '林怡君' }) })
  const setItem = () => {
    throw new DOMException('full', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { setItem, getItem: () => null, removeItem: () => undefined })
  await expect(completeSignIn(tokens)).rejects.toThrow('not kept')
  expect(store.loginStatus).toBe(false)
  vi.unstubAllGlobals()
})
