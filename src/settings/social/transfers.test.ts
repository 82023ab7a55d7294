/*
 * Checks how transfer records are read: which groups count as complete, when a failed step is
 * found, and which cards are made.
 */
import { expect, it } from 'vitest'
import type { TransferRecord } from '@/backend/endpoints/memberAccounts'
import { cardsOf, groupsOf, hasFailedStep } from './transfers'

/**
 * Builds a record from group titles and step statuses. Status 1 is a finished step, 0 and -1 are
 * open ones, and -1 also counts as failed.
 */
const record = (ServiceAccountTypeName: string, groups: Record<string, (1 | 0 | -1)[]> = {}): TransferRecord => ({
  ServiceAccountTypeName,
  ServiceAccountEMail: 'me@example.com',
  TransferData: Object.entries(groups).map(([TransferTitleName, statuses]) => ({
    TransferTitleName,
    TransferDataList: statuses.map((TransferStatus) => ({ TransferScheduleName: '收藏', TransferStatus })),
  })),
})

// The last row has no second group: its steps are empty, so it is incomplete, yet nothing has
// failed.
it.each([
  [record('Google', { 優先移轉資料: [1, 1], 其他資料: [0] }), [true, false], false],
  [record('Google', { 優先移轉資料: [1, -1], 其他資料: [1] }), [false, true], true],
  [record('Google', { 優先移轉資料: [1] }), [true, false], false],
])('reads transfer %#', (transfer, complete, canRetry) => {
  expect(groupsOf(transfer).map(({ isComplete }) => isComplete)).toEqual(complete)
  expect(hasFailedStep([transfer])).toBe(canRetry)
})

it('makes cards for the known providers, in a fixed order', () => {
  const cards = cardsOf([record('FaceBook'), record('Other'), record('Google')])
  expect(cards.map(({ title }) => title)).toEqual(['Google', 'Facebook'])
})
