/*
 * Checks when visits to a pushed service log the effective event, with analytics mocked.
 */
import { expect, it, vi } from 'vitest'
import { $firebaseLogEvent } from '@/base/analytics'
import { countOfferVisit, rememberOffer } from './pushedOffers'

vi.mock('@/base/analytics')

it('counts a push as effective on the second visit to its service only', () => {
  rememberOffer('push-1', '8')
  // The visit to 9 matches no offer, so the second visit to 8 comes third here. The fourth logs
  // nothing more.
  const eventsSoFar = ['8', '9', '8', '8'].map((serviceId) => {
    countOfferVisit(serviceId)
    return vi.mocked($firebaseLogEvent).mock.calls.length
  })
  expect(eventsSoFar).toEqual([0, 0, 1, 1])
  expect($firebaseLogEvent).toHaveBeenCalledWith('push_effective', 'push-1')
})
