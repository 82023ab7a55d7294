/*
 * Checks how a contract's dates become a period with an expiry flag, and how a store becomes a row
 * of the list. The clock and the ids of new stores are passed as arguments, so nothing needs
 * mocking.
 */
import { expect, it } from 'vitest'
import type { CommunityStore } from '@/backend/endpoints/communityStores'
import { contractPeriod, toSummary } from './communityStore'

/**
 * Noon on 15 June 2026, as months count from 0: a contract due on the 14th is over, one due on the
 * 15th still runs, even if its date has no time.
 */
const now = new Date(2026, 5, 15, 12).getTime()
const texts = { startC: '2026/01/01', dueC: '2026/06/14' }

it.each([
  [{ start: '2026-01-01', due: '2026-06-14 23:59:59' }, '2026/01/01 至 2026/06/14', true],
  [{ start: '2026-01-01', due: '2026-06-15 23:59:59' }, '2026/01/01 至 2026/06/14', false],
  [{ start: '2026-01-01', due: '2026-06-15' }, '2026/01/01 至 2026/06/14', false],
  [{ start: '2026-01-01', due: null }, '無期限', false],
  [{ due: '2020-01-01' }, '無期限', false],
])('the contract %j runs %s, expired: %s', (dates, text, isExpired) =>
  expect(contractPeriod({ ...texts, ...dates }, now)).toEqual({ text, isExpired }),
)

const store: CommunityStore = {
  id: 7,
  name: '花店',
  title_image: null,
  score_count: 0,
  average_score: 0,
  distance: 0,
  special: false,
}

it.each([
  [{}, { description: '無簡述', distance: '?m', score: undefined, isNew: true }],
  [
    { subtitle: '', score_count: 2, average_score: 4.5 },
    { description: '', score: 4.5 },
  ],
  [
    { id: 8, distance: 999.6 },
    { distance: '1000m', isNew: false },
  ],
])('the row of a store with %j shows %j', (fields, shown) =>
  expect(toSummary({ ...store, ...fields }, new Set(['7']))).toMatchObject(shown),
)
