import { expect, it } from 'vitest'
import { joinTexts } from './data'

it.each([
  [['晴川苑', 'B 棟'], '晴川苑 - B 棟'],
  [[null, 'B 棟'], 'B 棟'],
  [['晴川苑', undefined, ''], '晴川苑'],
  [['得票', 0], '得票 - 0'],
  [[null], ''],
])('joins only the texts of %j that are there', (texts, joined) => expect(joinTexts(texts, ' - ')).toBe(joined))
