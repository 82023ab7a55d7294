/*
 * Checks which kinds of points a facility takes, what a booking costs and how the cost is spread
 * over common and cash points, then the calendar event built from such an estimate. The helpers
 * build a priced facility, and the cases change only the fields they are about.
 */
import { expect, it } from 'vitest'
import { calendarEvent } from './calendarReminder'
import {
  balanceOf,
  calculateRemainPoint,
  calculateUsedTotalPoint,
  checkOpenPointRule,
  type Pricing,
} from './bookingPoints'

/**
 * Lists both kinds even when they are closed, because a list with one entry follows a rule of its
 * own.
 */
const kinds = (common: boolean, cash: boolean) => [
  { point_name: '一般點數', open: common },
  { point_name: '現金點數', open: cash },
]
/**
 * With `immed_point` 1, a shortfall makes the booking unaffordable; with 0 it only calls for a
 * reminder.
 */
const facility = (change: Partial<Pricing> = {}): Pricing => ({
  point: 10,
  pointList: kinds(true, true),
  res_pointRule: 1,
  immed_point: 1,
  ...change,
})

// A price of 0 takes no points although both kinds are open. The single entry means common points,
// even though it names cash and is closed.
it.each([
  [{ point: 0 }, false, false],
  [{ pointList: [{ point_name: '現金點數', open: false }] }, true, false],
  [{ pointList: kinds(false, true) }, false, true],
  [{ pointList: kinds(false, false) }, false, false],
  [{}, true, true],
])('finds the kinds of points of %j', (change, common, cash) =>
  expect(checkOpenPointRule(facility(change))).toEqual({ common, cash }),
)

it('prices two slots for three people by each rule, and nothing without a slot', () => {
  const price = (res_pointRule: number) => calculateUsedTotalPoint(facility({ res_pointRule }), 2, 3)
  // Rule 2 counts the two slots (20), rule 3 the three people (30), and rule 4 both: 10 times 2
  // times 3 is 60. Rules 0 and 1 leave the price at 10.
  expect([0, 1, 2, 3, 4].map(price)).toEqual([10, 10, 20, 30, 60])
  expect(calculateUsedTotalPoint(facility(), 0, 0)).toBe(0)
})

// The 6 common points fall 4 short of 10. Unticked, all 10 are charged to them, which leaves -4.
// Ticked, they give 6 and cash gives 4, so 20 cash points leave 16 and 3 leave -1. With cash only,
// all 10 come from cash and `usesCash` stays false, as it marks only the mix.
it.each([
  ['both, unticked', {}, 20, false, { common: { remain: -4 }, cash: null, isUnaffordable: true }],
  ['both, ticked', {}, 20, true, { common: { used: 6 }, cash: { used: 4 }, remain: 16, isUnaffordable: false }],
  ['both, ticked and still short', {}, 3, true, { remain: -1, isUnaffordable: true }],
  ['both at entry, unticked', { immed_point: 0 }, 3, false, { isUnaffordable: false, needsReminder: true }],
  ['both at entry, ticked and short', { immed_point: 0 }, 3, true, { isUnaffordable: false, needsReminder: true }],
  ['common at entry', { immed_point: 0, pointList: kinds(true, false) }, 99, true, { cash: null, needsReminder: true }],
  ['cash only', { pointList: kinds(false, true) }, 20, false, { common: null, cash: { used: 10 }, usesCash: false }],
  ['free', { point: 0 }, 0, false, { isFree: true, isUnaffordable: false, needsReminder: false }],
])('estimates 10 points from 6 common points: %s', (_, change, cash, wantsCash, expected) =>
  expect(calculateRemainPoint(facility(change), 10, { common: 6, cash }, wantsCash)).toMatchObject(expected),
)

// No entry has this name, so the lookup yields undefined, which becomes NaN and then 0.
it('counts a missing balance as 0', () =>
  expect(balanceOf({ Com_id: '1', Tablet_id: 1, Tablet_note: '', PointDetail: [] }, '現金點數')).toBe(0))

it('ends a calendar event at 23:59 instead of midnight, and notes missing points', () => {
  // Only common points are taken here, so the 6 fall short and the notes have to carry the
  // reminder.
  const gym = { ...facility({ immed_point: 0, pointList: kinds(true, false) }), pf_name: '健身房' }
  const event = calendarEvent({
    facility: gym,
    date: '2024-05-01',
    start: { hour: 9, min: 30 },
    end: { hour: 24, min: 0 },
    people: 2,
    tabletName: 'A1',
    estimate: calculateRemainPoint(gym, 10, { common: 6, cash: 0 }, false),
  })
  expect([event.start, event.end]).toEqual([Date.parse('2024-05-01T09:30'), Date.parse('2024-05-01T23:59')])
  // The pattern covers just the beginning of the notes; its -4 is 6 common points less the 10
  // charged.
  expect(event.notes).toMatch(
    /^預約人數：2人。\n預約戶別：A1。\n【入場扣點制】.*10點。\n\(提醒您.*\n使用後剩餘點數-4點/,
  )
})
