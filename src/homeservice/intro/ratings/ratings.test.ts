/*
 * Covers the masking of names and the mapping of a server score to a `Rating`.
 */
import { expect, it } from 'vitest'
import type { ServiceScore } from '@/backend/records/services'
import { maskMemberName, toRating } from './ratings'

// The last name begins with a character of two UTF-16 units, which must stay whole and count as
// one.
it.each([
  ['', ''],
  ['林', '林'],
  ['周芸', '周*'],
  ['林怡君', '林*君'],
  ['Robert', 'R****t'],
  ['Christopher', 'C****r'],
  ['𠮷田', '𠮷*'],
])('masks %j as %j', (name, masked) => {
  expect(maskMemberName(name)).toBe(masked)
})

it('shows the pictures from before first, the last reply, and the area without a community', () => {
  const rating = toRating({
    Community: null,
    city: '新北市',
    area: '板橋區',
    ScorePictureList: [true, false, true, false].map((IsAfter, index) => ({ FilePath: `${index}`, IsAfter })),
    reply_detail: [1, 2].map((day) => ({ reply_content: `第${day}則`, reply_time: `2026-03-0${day} 10:00:00` })),
  } as ServiceScore)
  // Pictures 1 and 3 have a false `IsAfter` and move to the front; within each group the order
  // stays.
  expect(rating).toMatchObject({
    place: '新北市板橋區',
    pictureList: ['1', '3', '0', '2'],
    replyContent: '第2則',
    replyTime: '2026/03/02',
    tags: [],
  })
})
