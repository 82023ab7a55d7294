/*
 * An unlabelled link must not borrow its neighbour's label, and an index past the last link gives
 * undefined.
 */
import { expect, it } from 'vitest'
import { linkLabel } from './announcementLinks'

it("reads a link's analytics label from its own markup only", () => {
  const html = '<a href="/a">甲</a><a href="/a" onclick="log(`報名`)">乙</a>'
  expect([0, 1, 2].map((index) => linkLabel(html, index))).toEqual([undefined, '報名', undefined])
})
