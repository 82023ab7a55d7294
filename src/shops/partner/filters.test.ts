/*
 * Checks for each kind of filter whether choosing an entry reloads the list, from nothing chosen,
 * from the same entry and from another one. The `sort` rows rest on 1 being in force while nothing
 * is chosen; the first `category` row is the exception that reloads without a change.
 */
import { expect, it } from 'vitest'
import { isChange, type Choice, type FilterKind } from './filters'

const choice = (id: string | number): Choice => ({ id, name: String(id) })

it.each<[FilterKind, Choice | null, Choice, boolean]>([
  ['area', null, choice(''), false],
  ['area', null, choice(3), true],
  ['area', choice(3), choice(3), false],
  ['area', choice(3), choice(''), true],
  ['category', null, choice(''), true],
  ['category', choice(''), choice(''), false],
  ['sort', null, choice(1), false],
  ['sort', null, choice(4), true],
  ['sort', choice(4), choice(1), true],
])('%s: from %j, choosing %j changes the list: %s', (kind, chosen, next, changes) =>
  expect(isChange(kind, chosen, next)).toBe(changes),
)
