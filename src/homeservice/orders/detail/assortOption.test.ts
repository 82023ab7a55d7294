/*
 * Checks that rows 0 and 2 share a group even though a row of another category stands between
 * them.
 */
import { expect, it } from 'vitest'
import { assortOption } from './assortOption'

it('groups rows by category, in the order in which the categories occur', () => {
  const rows = ['客廳', '臥室', '客廳'].map((category_name, id) => ({ category_name, id }))
  expect(assortOption(rows).map(({ items }) => items.map(({ id }) => id))).toEqual([[0, 2], [1]])
})
