/*
 * Checks the rules of the member's points and coupons and of the household points. Each test
 * creates a world of its own and works on its sample data, so the expected numbers follow from
 * those samples and change with them. Dates there are relative to today, which lets a test move
 * the clock.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { bookHouseholdPoints, householdBalance } from './householdPoints.ts'
import {
  orderNote,
  pointBatches,
  pointsOf,
  returnDiscounts,
  spendCoupon,
  spendPoints,
  usableCoupons,
} from './memberLedger.ts'
import { inDays } from './time.ts'
import { createWorld } from './world.ts'

// One test moves the clock 46 days ahead, which would otherwise carry over to the tests after it.
afterEach(() => vi.useRealTimers())

it('points that expire first are spent first, and only what is left of them expires', () => {
  const world = createWorld()
  const batches = () => pointBatches(world, 'yijun').map(({ points }) => points)
  // The 300 are what is left of 500 after 200 were spent. They expire on day 45, before the other
  // two.
  expect(batches()).toEqual([300, 600, 380])
  spendPoints(world, 'yijun', 100, '折抵')
  vi.setSystemTime(inDays(46))
  expect(batches()).toEqual([600, 380])
  spendPoints(world, 'yijun', 700, '折抵')
  expect(batches()).toEqual([280])
  // One more than the balance, a negative amount and NaN are all refused, and the balance stays at
  // 280.
  for (const amount of [281, -1, NaN]) expect(() => spendPoints(world, 'yijun', amount, '折抵')).toThrow('點數不足')
  expect(pointsOf(world, 'yijun')).toBe(280)
})

it('a coupon is spent once, by its owner, before it expires', () => {
  const world = createWorld()
  // Returns a function, so that `expect` can catch what the call throws.
  const spend = (member: string, id: number) => () => spendCoupon(world, member, id, 'A1')
  expect(spend('jiahao', 7001)).toThrow()
  // 7004 was received 110 days ago and was valid for 90.
  expect(spend('yijun', 7004)).toThrow()
  spend('yijun', 7001)()
  expect(spend('yijun', 7001)).toThrow()
  expect(usableCoupons(world, 'yijun').map(({ id }) => id)).toEqual([7002, 7003])
})

it('a cancelled order gives its points back as they were, with their dates, and its coupon', () => {
  const world = createWorld()
  const before = pointBatches(world, 'yijun')
  spendPoints(world, 'yijun', 700, '折抵', orderNote('A1'))
  spendPoints(world, 'yijun', 100, '折抵', orderNote('A2'))
  spendCoupon(world, 'yijun', 7001, 'A1')
  returnDiscounts(world, 'A1')
  // Of 1280 points only the 100 of order A2 are still spent.
  expect(pointsOf(world, 'yijun')).toBe(1180)
  expect(usableCoupons(world, 'yijun').map(({ id }) => id)).toEqual([7001, 7002, 7003])
  returnDiscounts(world, 'A2')
  expect(pointBatches(world, 'yijun')).toEqual(before)
})

it('a household can spend all its points of one kind, and no more', () => {
  const world = createWorld()
  const spend = (points: number) =>
    bookHouseholdPoints(world, { household: 1203, kind: 'common', amount: -points, title: '公設預約' })
  // The balance is 300 - 60 + 300 - 20 = 520. A refused debit books nothing, so all 520 can still
  // be spent afterwards.
  expect(() => spend(521)).toThrow('點數不足')
  spend(520)
  expect([householdBalance(world, 1203, 'common'), householdBalance(world, 1203, 'cash')]).toEqual([0, 1740])
})
