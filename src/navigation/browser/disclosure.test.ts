/*
 * Checks what trusted links get filled in with, for `ZQTParam` sources and for Google form fields.
 * Storage is cleared and refilled before each test, but the store is shared and keeps its login
 * state until `become` changes it. Addresses that only resemble a form page must come back
 * unchanged.
 */
import { beforeEach, expect, it } from 'vitest'
import { $setLocalStorageControl } from '@/base/deviceRecord'
import { $setLocalStorage } from '@/base/storage'
import { storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { storeCommunityList } from '@/backend/store/communities'
import { $exportUrlParam, fetchURL } from './disclosure'

// Which links are trusted is tested from end to end in browser.test.ts.
const trusted = { trusted: true }
const store = useAppStore()

/**
 * Stores the record and the communities first, as the three setters at the end take no arguments
 * and are called to bring the store up to date.
 */
function become(record: Parameters<typeof storeMembership>[0], communities: string[] = []) {
  storeMembership(record)
  storeCommunityList(communities.map((community) => ({ id: community, community, default_community: true })))
  store.setLoginStatus()
  store.setPersonalInfo()
  store.setComInfo()
}

beforeEach(() => {
  localStorage.clear()
  // The ampersand shows whether values are encoded: it must arrive as %26 and not start a new
  // parameter.
  $setLocalStorageControl('code', 'A1&B2')
  // A token is present, so the empty result for `t:AuthorizationToken` shows a refusal and not a
  // missing value.
  $setLocalStorageControl('AuthorizationToken', 'secret')
  $setLocalStorage('profileInfo', '{"pinfo":{"a_uid":77}}')
})

it.each([
  ['https://x.tw/page?a=1&ZQTParam=deviceCode:code', 'https://x.tw/page?a=1&deviceCode=A1%26B2'],
  ['https://x.tw/page?ZQTParam=c:code,u:uid&later=1', 'https://x.tw/page?c=A1%26B2&u=77'],
  ['https://x.tw/page?ZQTParam=t:AuthorizationToken,p:token', 'https://x.tw/page?'],
  ['https://x.tw/page?a=1', 'https://x.tw/page?a=1'],
])('expands %s', (link, expanded) => expect($exportUrlParam(link, trusted)).toBe(expanded))

const form = 'https://docs.google.com/forms/d/e/1/viewform'
const asked = '?name=entry.1&kept=%E5%A5%BD&communityName=entry.2&deviceCode=entry.3'
const prefilled = (address: string) => [...new URL(fetchURL(address, trusted)).searchParams]

it('prefills a Google form for a member and for a visitor', () => {
  become({ loginType: 3, personalInfo: { Name: '林 怡君' } }, ['晴川苑'])
  // Filled fields follow the untouched `kept`, in the order of `formValues` and not that of the
  // link.
  expect(prefilled(form + asked)).toEqual([
    ['kept', '好'],
    ['entry.2', '晴川苑'],
    ['entry.1', '林 怡君'],
    ['entry.3', 'A1&B2'],
  ])
  // A visitor's name is an empty string and still fills its field, while the undefined community
  // drops out.
  become({ loginType: 0 })
  expect(prefilled(`${form}?name=entry.1&communityName=entry.2`)).toEqual([['entry.1', '']])
})

it.each([
  `https://evil.example/forms/d/e/1/viewform${asked}&next=${form}`,
  `https://docs.google.com.evil.example/forms/d/e/1/viewform${asked}`,
  `https://docs.google.com%2Fforms%2F@evil.example/forms/d/e/1/viewform${asked}`,
  `https://docs.google.com/document/${asked}`,
  `https://docs.google.com/forms/d/e/1/formResponse${asked}&submit=Submit`,
  `https://docs.google.com/forms/d/e/1/formResponse/viewform${asked}`,
  `https://docs.google.com/forms/d/e/1/formResponse;/viewform${asked}`,
])('does not prefill %s', (address) => expect(fetchURL(address, trusted)).toBe(address))
