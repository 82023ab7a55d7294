/*
 * Checks how links are read and filled with stored values, and how a key's values are collected
 * from nested data. Each test starts from the same stored device record and profile.
 */
import { beforeEach, expect, it } from 'vitest'
import { $findTargetValueInData } from './data'
import { $setLocalStorageControl } from './deviceRecord'
import { $exportUrlParam, $getURLParameter } from './links'
import { $setLocalStorage } from './storage'

beforeEach(() => {
  localStorage.clear()
  // The `&` shows that values are encoded: unescaped, it would split the parameter in two.
  $setLocalStorageControl('code', 'A1&B2')
  $setLocalStorageControl('AuthorizationToken', 'secret')
  $setLocalStorage('profileInfo', '{"pinfo":{"a_uid":77}}')
})

// A source other than `code` or `uid` yields an empty value and is left out, and whatever follows
// the `ZQTParam` list is dropped.
it.each([
  ['https://x.tw/page?a=1&ZQTParam=deviceCode:code', 'https://x.tw/page?a=1&deviceCode=A1%26B2'],
  ['https://x.tw/page?ZQTParam=c:code,u:uid&later=1', 'https://x.tw/page?c=A1%26B2&u=77'],
  ['https://x.tw/page?ZQTParam=t:AuthorizationToken,p:token', 'https://x.tw/page?'],
  ['https://x.tw/page?a=1', 'https://x.tw/page?a=1'],
])('gives %s what it may ask for', (link, expanded) => expect($exportUrlParam(link)).toBe(expanded))

it.each([
  ['?name=%E6%9E%97+%E6%80%A1&name=2', '林 怡'],
  ['?rename=1', null],
  ['?name=%E6%9', null],
])('reads a parameter of %s', (query, value) => expect($getURLParameter('name', `https://x.tw/${query}`)).toBe(value))

it('finds every value of a key, also behind nested records', () => {
  const data = { links: [{ TransferStatus: 1 }, { inner: { TransferStatus: 2 }, TransferStatus: 3 }] }
  expect($findTargetValueInData(data, 'TransferStatus')).toEqual([1, 2, 3])
})
