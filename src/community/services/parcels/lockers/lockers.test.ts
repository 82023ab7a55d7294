/*
 * Tests the locker helpers that depend on the time, on local storage or on the status table:
 * cached feature flags, the expiry of a pick-up code and the storage history. Local storage is
 * emptied before each test, because flags and expiry both leave a record there. The expiry cases
 * pass their time as an argument and need no fake timers.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { expiryOf } from './codeExpiry'
import { getSmartLockerFunctionMap } from './functionMap'
import { historyOf } from './storageStatus'

const now = Date.parse('2026-03-01T04:00:00Z')
const minute = 60_000

beforeEach(() => localStorage.clear())
afterEach(() => vi.useRealTimers())

describe('the locker features', () => {
  const menu = () => success({ CommunityFunctionMenuList: [{ MenuName: 'ScanLockerQrToOpen', Enable: true }] })

  // The count includes the first request for 'a'. After 30 minutes the cache still answers, after
  // 31 it is too old, and 'b' doesn't match the stored community.
  it.each([
    ['a', 30, 1],
    ['a', 31, 2],
    ['b', 0, 2],
  ])('are cached for one community and 30 minutes: %s after %i minutes', async (comId, minutes, requests) => {
    vi.setSystemTime(now)
    const { to } = fakeBackEnd({ GetCommunityFunctionMenu: menu })
    await getSmartLockerFunctionMap('a')
    vi.setSystemTime(now + minutes * minute)
    expect(await getSmartLockerFunctionMap(comId)).toEqual({ ScanLockerQrToOpen: true })
    expect(to('GetCommunityFunctionMenu')).toHaveLength(requests)
  })

  it('are all off without a list, and unknown after a failure', async () => {
    fakeBackEnd({ GetCommunityFunctionMenu: menu })
    await getSmartLockerFunctionMap('a')
    // This failure leaves the record of 'a' in place; the null list below removes it.
    fakeBackEnd({ GetCommunityFunctionMenu: () => refused(500000, 200) })
    await expect(getSmartLockerFunctionMap('b')).rejects.toThrow()
    fakeBackEnd({ GetCommunityFunctionMenu: () => success({ CommunityFunctionMenuList: null }) })
    expect(await getSmartLockerFunctionMap('b')).toEqual({})
    expect(await getSmartLockerFunctionMap('a')).toEqual({}) // the list is gone from the cache
  })
})

describe("a pick-up code's expiry", () => {
  // `expiryOf` adds eight hours to the time at Taiwan's offset: 04:02 there is 20:02 UTC the day
  // before, which becomes 04:02 UTC, two minutes after `now`.
  it.each(['2026-03-01T04:02:00', '2026/03/01 04:02:00', '2026-03-01T04:02:00+08:00'])('%s is read as UTC', (text) =>
    expect(expiryOf(text, now)).toBe(now + 2 * minute),
  )

  // At 20 minutes fast the life comes out as 5 - 20 = -15 minutes, at 60 slow as 65. Both are
  // outside the accepted hour, so the default of 5 applies.
  it.each([20, -60])('is 5 minutes after the request on a phone whose clock is %i minutes fast', (error) =>
    expect(expiryOf('2026-03-01T04:05:00', now + error * minute)).toBe(now + (error + 5) * minute),
  )

  it('follows the server on a phone whose clock is two days slow', () => {
    const error = -48 * 60 * minute
    expect(expiryOf('2026-03-01T04:02:00', now + error, error)).toBe(now + error + 2 * minute)
    // Without the known error the life seems to be 48 hours and 2 minutes, so the default replaces
    // it.
    expect(expiryOf('2026-03-01T04:02:00', now + error)).toBe(now + error + 5 * minute)
  })

  it('is 5 minutes after the first request if the server gives none', () => {
    expect(expiryOf(null, now)).toBe(now + 5 * minute)
    expect(expiryOf(null, now + minute)).toBe(now + 5 * minute)
    // The stored time has just been reached and no longer counts, so a new countdown starts.
    expect(expiryOf(null, now + 5 * minute)).toBe(now + 10 * minute)
    // The server's time is 24 minutes ahead and accepted, which deletes the stored one. The next
    // call therefore gives 7 + 5 = 12 minutes, not the earlier 10.
    expiryOf('2026-03-01T04:30:00', now + 6 * minute)
    expect(expiryOf(null, now + 7 * minute)).toBe(now + 12 * minute)
  })
})

it('starts an empty storage history at the office, and refuses an unknown status', () => {
  expect(historyOf([], '2026-03-01')).toMatchObject([{ StatusId: 6, CreatedAt: '2026-03-01', action: 'apply' }])
  expect(() => historyOf([{ StatusId: 9, CreatedAt: '', Note: '' }], '')).toThrow()
})
