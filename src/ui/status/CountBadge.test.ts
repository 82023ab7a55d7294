/*
 * Checks which text `CountBadge` shows for its props; null stands for no badge, '' for a badge
 * without text. A count of 0 hides it even with `dot` or `overLimit`.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import CountBadge from './CountBadge.vue'

it.each([
  [{}, null],
  [{ count: 0 }, null],
  [{ count: 0, dot: true }, null],
  [{ count: 1 }, '1'],
  [{ count: 99 }, '99'],
  [{ count: 100 }, '99+'],
  [{ count: 3, dot: true }, ''],
  [{ count: 3, overLimit: true }, '3+'],
  [{ count: 0, overLimit: true }, null],
  [{ count: 120, overLimit: true }, '99+'],
  [{ count: 10, max: 9 }, '9+'],
  [{ isNew: true }, 'N'],
  [{ dot: true }, ''],
])('%j shows %j', (props, text) => {
  const badge = mount(CountBadge, { props }).find('span')
  expect(badge.exists() ? badge.text() : null).toBe(text)
})
