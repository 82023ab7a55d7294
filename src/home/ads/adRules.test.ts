/*
 * Checks the rules for popups and notices as plain functions. The time and the random source are
 * passed in as arguments, so no clock or module needs a mock.
 */
import { expect, it } from 'vitest'
import type { AdModal } from '@/backend/store/advertising'
import { afterClosing, chooseAdModal, orderNotices, parseAdModalStatus } from './adRules'

/**
 * Months count from zero, so this is 30 November at 22:00 local time, and `tuesday` is the
 * midnight two hours later.
 */
const monday = new Date(2026, 10, 30, 22).getTime()
const tuesday = new Date(2026, 11, 1).getTime()
const nothingClosed = { hideExpirationDate: null, closeAdIds: [] }
const ad = (componentId: string, startDate = '2026-11-01', isTop = false) =>
  ({ componentId, startDate, isTop, endDate: '2026-12-31 00:00:00' }) as AdModal

it.each([
  ['the higher id, as a number', [ad('9', '2026-11-20'), ad('10')], '10'],
  ['a pinned ad', [ad('9', '2026-11-20'), ad('1', '2026-11-01', true)], '1'],
  ['the pinned ad that started last', [ad('9', '2026-11-01', true), ad('1', '2026-11-02', true)], '1'],
  ['the higher id of pinned ads with one start', [ad('1', '2026-11-01', true), ad('2', '2026-11-01', true)], '2'],
])('the popup shows %s', (_, ads, expected) => {
  expect(chooseAdModal(ads, nothingClosed, monday)?.componentId).toBe(expected)
})

it('closing hides all popups until midnight, and a button hides its ad for good', () => {
  const ads = [ad('1'), ad('2')]
  const dismissed = afterClosing(nothingClosed, monday)
  expect(dismissed.hideExpirationDate).toBe('2026/12/01')
  // The hiding date is an exclusive end: one millisecond before midnight still hides, and midnight
  // itself shows ads again.
  expect(chooseAdModal(ads, dismissed, tuesday - 1)).toBeUndefined()
  expect(chooseAdModal(ads, dismissed, tuesday)?.componentId).toBe('2')
  // Ad 2 was answered with a button, so its id is recorded and only ad 1 is left.
  expect(chooseAdModal(ads, afterClosing(nothingClosed, monday, ads[1]), tuesday)?.componentId).toBe('1')
})

it.each([
  null,
  '{"x',
  '{"closeAdIds":7,"hideExpirationDate":7}',
  '{"closeAdIds":[null,{"id":"1","endDate":"2026-11-01"}]}',
])('the stored record %s hides nothing', (text) => expect(parseAdModalStatus(text, monday)).toEqual(nothingClosed))

it('notices with a sort number come first, and the others by lot', () => {
  const notices = [2, 0, 1, undefined].map((Sort, id) => ({
    ComponentId: String(id),
    Additional: { DynamicData: { Sort } },
  }))
  // The draws are 0.5, 0.25, 0.125 and 0.0625 for the ids 0 to 3. Ids 2 and 0 have the sort
  // numbers 1 and 2. Sort 0 counts as none, so ids 1 and 3 go by lot, and 3 wins with 0.0625
  // against 0.25.
  let lot = 1
  expect(orderNotices(notices, () => (lot /= 2)).map(({ ComponentId }) => ComponentId)).toEqual(['2', '0', '3', '1'])
})
