/*
 * Checks which tab opens first: notices, then sharings, then news, and notices again when nothing
 * is unread.
 */
import { expect, it } from 'vitest'
import { firstTab } from './inbox'

it.each([
  [{ Notice: 1, News: 3, Sharing: 2 }, 'notices'],
  [{ Notice: 0, News: 3, Sharing: 2 }, 'sharings'],
  [{ Notice: 0, News: 3, Sharing: 0 }, 'news'],
  [{ Notice: 0, News: 0, Sharing: 0 }, 'notices'],
])('with the unread counts %o, the message box opens on the tab %s', (counts, tab) =>
  expect(firstTab(counts)).toBe(tab),
)
