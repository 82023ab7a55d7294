import { expect, it } from 'vitest'
import { BoxTab, firstTab } from './inbox'

it.each([
  [{ Notice: 1, News: 3, Sharing: 2 }, BoxTab.notices],
  [{ Notice: 0, News: 3, Sharing: 2 }, BoxTab.sharings],
  [{ Notice: 0, News: 3, Sharing: 0 }, BoxTab.news],
  [{ Notice: 0, News: 0, Sharing: 0 }, BoxTab.notices],
])('with the unread counts %o, the message box opens on tab %i', (counts, tab) => expect(firstTab(counts)).toBe(tab))
