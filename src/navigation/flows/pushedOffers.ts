import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import { timeOf } from '@/base/dates'
import { parseRecord, storePlain } from '@/base/storage'

/** A home service offered by a push. Booking it counts as a conversion. */
interface PushedOffer {
  /** The notification's id. */
  id: string | number
  serviceId: string | number
  enterTimes: number
  timeLimit: string
  isOrder: boolean
}

const key = 'notificationData'
const month = 30 * 24 * 60 * 60_000

function readOffers() {
  const stored = parseRecord<PushedOffer[]>(localStorage.getItem(key))
  return Array.isArray(stored) ? listOf(stored) : []
}

/** Counts a visit to a pushed service. The push counts as effective when the user comes back a second time. */
export function countOfferVisit(serviceId: string) {
  const offers = readOffers()
  const offer = offers.find((known) => String(known.serviceId) === serviceId)
  if (!offer) return
  if (offer.enterTimes === 1) void $firebaseLogEvent('push_effective', offer.id)
  offer.enterTimes++
  storePlain(key, offers)
}

/** Records that the user opened an offer. A newer offer replaces an older one for the same service. */
export function rememberOffer(id: string, serviceId: string, timeLimit = '') {
  const offers = readOffers()
  const limit = timeOf(timeLimit) || Date.now() + month
  const offer = { id, serviceId, enterTimes: 0, timeLimit: new Date(limit).toISOString(), isOrder: false }
  const place = offers.findIndex((known) => String(known.serviceId) === serviceId)
  if (place < 0) offers.push(offer)
  else if (String(offers[place]?.id) !== id) offers[place] = offer
  const open = offers.filter((known) => timeOf(known.timeLimit) > Date.now())
  storePlain(key, open)
}

/** Logs the conversion of a pushed offer, once. */
export function markOfferOrdered(serviceId: string | number, eventName: string) {
  const offers = readOffers()
  const offer = offers.find((known) => String(known.serviceId) === String(serviceId))
  if (!offer || offer.isOrder) return
  void $firebaseLogEvent(eventName, offer.id)
  offer.isOrder = true
  storePlain(key, offers)
}
