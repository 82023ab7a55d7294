/*
 * Changes one condition of a payable order at a time and checks how `paymentOf` reacts;
 * `toMatchObject` compares only the fields that a case lists.
 */
import { expect, it } from 'vitest'
import { paymentOf } from './mealPoints'

/**
 * The gap is 120 - 100 = 20, and the other balance of 50 covers it.
 */
const funds = {
  cartTotal: 120,
  currentPoint: 100,
  oppositePoint: 50,
  isSupplementAllowed: true,
  isSupplementChecked: true,
}

it.each([
  ['covers the gap', {}, { supplementAmount: 20, isShort: false, afterDeduct: 0 }],
  ['may take the whole other balance', { oppositePoint: 20 }, { supplementAmount: 20, isShort: false }],
  ['needs the tick', { isSupplementChecked: false }, { supplementAmount: 0, isShort: true, afterDeduct: -20 }],
  ['is never partial', { oppositePoint: 10 }, { showSupplementSection: true, supplementAmount: 0, isShort: true }],
  ['needs the community', { isSupplementAllowed: false }, { showSupplementSection: false, isShort: true }],
  ['is not used without a gap', { currentPoint: 120 }, { supplementAmount: 0, isShort: false, afterDeduct: 0 }],
])('a top-up %s', (_, change, expected) => expect(paymentOf({ ...funds, ...change })).toMatchObject(expected))
