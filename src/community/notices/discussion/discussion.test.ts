/*
 * Covers the texts of comments and the changes to threads: names, ages, mentions, reactions and
 * the order of replies. The expected strings are the translated texts with their units.
 */
import { expect, it } from 'vitest'
import type { DiscussionComment } from '@/backend/endpoints/discussion'
import { dateToDays, reactionLabel, textPieces, userName } from './commentTexts'
import { appendReply, prependReplies, toThread, withReaction } from './threads'

/**
 * Given to an admin and to a member below, and only the member's name disappears.
 */
const hidden = { HideMemberInformation: true }

it.each([
  [{ Type: 2, Name: '安安', ShareSettings: hidden }, 'Dovrin小編'],
  [{ Type: 1, Name: '安安', Community: { City: '臺北市' }, ShareSettings: hidden }, '浮潛中的住戶'],
  [{ Type: 1, Name: '安安', Community: { City: '臺北市' } }, '臺北市 安安'],
  [{ Type: 1, Community: { City: '臺北市' } }, '臺北市的住戶'],
  [{ Type: 1, Name: '安安', Community: { City: '' } }, '四處悠遊 安安'],
  [null, '四處悠遊的住戶'],
])('names the author %j as %s', (user, name) => expect(userName(user)).toBe(name))

// All ages are taken at 01:30 on 10 March 2026. A date in the future still counts as today, and
// midnight belongs to the day it begins. 11 March 2025 is 364 days back, one short of a year, and
// shows as 52 weeks.
it.each([
  ['2026-03-11 08:00:00', '今天'],
  ['2026-03-10 00:00:00', '今天'],
  ['2026-03-09 00:00:00', '昨天'],
  ['2026-03-08 23:00:00', '1天'],
  ['2026-03-03 01:00:00', '1週'],
  ['2025-03-11 01:00:00', '52週'],
  ['2025-02-01 01:00:00', '1年'],
  ['', ''],
])('dates a comment of "%s" as "%s"', (createdAt, text) =>
  expect(dateToDays(createdAt, new Date(2026, 2, 10, 1, 30).getTime())).toBe(text),
)

it.each([
  ['同意 @3F 說的\n@12f-2', ['3F', '12f-2']],
  ['@0F @3Fx @3 <b>@F</b>', []],
])('finds the mentions in %j and keeps the text', (content, floors) => {
  const pieces = textPieces(content)
  expect(pieces.flatMap(({ floor }) => floor ?? [])).toEqual(floors)
  expect(pieces.map(({ text }) => text).join('')).toBe(content)
})

// Both counts start at 1. Choosing type 1 from nothing gives 2 and 1; taking it back gives 0 and
// 1, where the 0 shows as the bare word; moving from 2 to 1 gives 2 and 0.
it.each([
  [null, 1, ['2顆蚌', '1隻蝦']],
  [1, null, ['蚌', '1隻蝦']],
  [2, 1, ['2顆蚌', '蝦']],
] as const)('moves the reaction from %s to %s', (ReactType, chosen, labels) => {
  const Reacts = [1, 2].map((Type) => ({ Type, Count: 1 }))
  const changed = withReaction({ Reacts, ReactType }, chosen)
  const shown = ([1, 2] as const).map((type) => reactionLabel(changed, type))
  expect(shown.map(({ count = '', word }) => `${count}${word}`)).toEqual(labels)
  expect(changed.ReactType).toBe(chosen)
})

it('keeps replies oldest first, each only once', () => {
  const comment = (Id: number) => ({ Id }) as DiscussionComment
  const thread = toThread({ ...comment(1), Child: { Total: 3, LastComment: comment(13), NextPageToken: null } })
  // The thread already holds 13, so the older page, which comes nearest first, adds only 12 and
  // 11, in reversed order.
  prependReplies(thread, [13, 12, 11].map(comment))
  appendReply(thread, comment(14))
  appendReply(thread, comment(14))
  expect(thread.Child.AllComment.map(({ Id }) => Id)).toEqual([11, 12, 13, 14])
  // Rises from 3 to 4 just once: the second 14 is dropped, and prepended replies were part of the
  // total from the start.
  expect(thread.Child.Total).toBe(4)
})
