/*
 * Checks the helpers that even out what servers send.
 */
import { expect, it } from 'vitest'
import { isSameContent, joinTexts, sum } from './data'

// Null, undefined and empty text are left out along with their separator, but 0 is kept.
it.each([
  [['晴川苑', 'B 棟'], '晴川苑 - B 棟'],
  [[null, 'B 棟'], 'B 棟'],
  [['晴川苑', undefined, ''], '晴川苑'],
  [['得票', 0], '得票 - 0'],
  [[null], ''],
])('joins only the texts of %j that are there', (texts, joined) => expect(joinTexts(texts, ' - ')).toBe(joined))

// In the fourth pair the counts and values agree, so only the key's name tells them apart.
it.each([
  [{ rows: [{ Id: 1 }, null] }, { rows: [{ Id: 1 }, null] }, true],
  [{ rows: [{ Id: 1 }] }, { rows: [{ Id: '1' }] }, false],
  [[1], [1, 2], false],
  [{ a: undefined }, { b: undefined }, false],
  [new Map([[1, 'a']]), new Map([[1, 'b']]), false],
])('compares %j with %j by content', (a, b, isSame) => expect(isSameContent(a, b)).toBe(isSame))

it('adds fractions without a remainder, also as text', () => expect(sum([100.1, '200.2', null])).toBe(300.3))
