/*
 * Tests the store's subscription to an order's matching and its unsent score. The realtime
 * database is replaced by a map from order id to handler, through which a test plays the server
 * and sees which orders are still followed.
 */
import { expect, it, vi } from 'vitest'
import type { orderMatchRef } from '@/backend/live/realtimeDatabase'
import { clearMemberState } from '@/backend/store/state'
import { useServiceStore } from './serviceStore'

type Handler = Parameters<ReturnType<typeof orderMatchRef>['listen']>[0]
/**
 * Hoisted because vi.mock is moved above the imports, and its factory needs this map.
 */
const followed = vi.hoisted(() => new Map<unknown, Handler>())

vi.mock('@/backend/live/realtimeDatabase', () => ({
  orderMatchRef: (orderId: unknown) => ({
    listen(handler: Handler) {
      followed.set(orderId, handler)
      return () => followed.delete(orderId)
    },
  }),
}))

const store = useServiceStore()
const nothing = { matchStatus: null, matchType: null, isSchedule: false }
const match = (status: number) => ({ OrderMatchResult: { MatchStatus: { Id: status }, MatchType: { Id: 1 } } })

it('follows the vendor matching of the newest order only, until the page forgets it', () => {
  store.getFirebaseMatchResult('first')
  store.getFirebaseMatchResult('second')
  expect([...followed.keys()]).toEqual(['second'])
  const tell = followed.get('second')
  tell?.(null)
  // A record without a match result is ignored as a whole, its schedule included. The empty record
  // further down must likewise leave the last result standing.
  tell?.({ Schedule: { IsSchedule: true } })
  expect(store.firebaseMatchResult).toEqual(nothing)
  tell?.({ ...match(2), Schedule: { IsSchedule: true } })
  tell?.({})
  expect(store.firebaseMatchResult).toEqual({ matchStatus: 2, matchType: 1, isSchedule: true })
  store.setFirebaseMatchResult({})
  expect([store.firebaseMatchResult, followed.size]).toEqual([nothing, 0])
})

it('stops following the order when the session ends', () => {
  store.getFirebaseMatchResult('first')
  clearMemberState()
  expect(followed.size).toBe(0)
})

it('keeps a score that was not sent for its own order', () => {
  // The id is stored as text and asked for as a number, since ids are compared as strings.
  store.tempRating = { orderId: '7', score: 2 }
  expect([store.tempRatingScore(7), store.tempRatingScore('8')]).toEqual([2, 0])
})
