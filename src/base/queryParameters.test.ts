/*
 * Checks reading one parameter from a URL and collecting a key's values from nested data.
 */
import { expect, it } from 'vitest'
import { $findTargetValueInData } from './data'
import { $getURLParameter } from './queryParameters'

// `rename` must not match because `?` or `&` has to precede the name; `%E6%9` ends mid-escape, so
// decoding throws.
it.each([
  ['?name=%E6%9E%97+%E6%80%A1&name=2', '林 怡'],
  ['?rename=1', null],
  ['?name=%E6%9', null],
])('reads a parameter of %s', (query, value) => expect($getURLParameter('name', `https://x.tw/${query}`)).toBe(value))

it('finds every value of a key, also behind nested records', () => {
  const data = { links: [{ TransferStatus: 1 }, { inner: { TransferStatus: 2 }, TransferStatus: 3 }] }
  expect($findTargetValueInData(data, 'TransferStatus')).toEqual([1, 2, 3])
})
