/*
 * Tests the log of views and declined sheets in localStorage. Times are passed in as numbers, so
 * the windows' limits can be tested without a fake clock; ids are mixed as text and numbers, which
 * must count as equal.
 */
import { beforeEach, expect, it } from 'vitest'
import { countLeaves, countReviews, recordLeave, recordReview } from './regainData'

const day = (number: number) => number * 86_400_000
const stored = () => JSON.parse(localStorage.getItem('regainData') ?? '')
const intro = { type_id: 130, page: 'serviceIntro' } as const

beforeEach(() => localStorage.clear())

it('counts the views of one service within seven days', () => {
  // An entry must be newer than the limit, not equal to it. On day 8 the limit is day 1, so days 2
  // and 8 count; on day 9 only day 8 does.
  for (const number of [1, 2, 8]) recordReview('101', day(number))
  recordReview('102', day(8))
  expect([countReviews(101, day(8)), countReviews(101, day(9))]).toEqual([2, 1])
})

it('counts leaves by service type, page and sheet within 30 days', () => {
  const gift = { type_id: 130, page: 'serviceOption', type: 'ReceiveGift' } as const
  for (const leave of [intro, gift, gift, { ...gift, type: 'Consultation' } as const, { ...gift, type_id: 131 }])
    recordLeave(leave, day(1))
  expect([countLeaves(intro, day(30)), countLeaves({ ...gift, type_id: '130' }, day(30))]).toEqual([1, 2])
  expect(countLeaves(gift, day(31))).toBe(0)
})

it('drops only the old entries of the same type, and keeps the other fields', () => {
  recordReview('101', 1)
  recordLeave(intro, 1)
  recordLeave({ ...intro, type_id: 131 }, 1)
  // Writing on day 40 puts the limit at day 10, which drops the old entry of type 130. Type 131 is
  // just as old but stays, because a write prunes only its own type.
  recordLeave(intro, day(40))
  expect(stored()).toEqual({
    reviewProduct: [{ service_id: '101', date: 1 }],
    leaveTimes: [
      { ...intro, type_id: 131, date: 1 },
      { ...intro, date: day(40) },
    ],
  })
})

// Covers no text, broken JSON, a log that isn't a list, and a list with an empty entry, whose
// fields can't be read.
it.each(['', '{', '{"reviewProduct":7}', '{"reviewProduct":[null]}'])(
  'starts afresh from the damaged record %j',
  (text) => {
    localStorage.setItem('regainData', text)
    recordReview('101', 5)
    expect(countReviews('101', 5)).toBe(1)
  },
)
