/*
 * Keeps the favorite facilities in local storage as ids with the time they were added. Nothing is
 * cached here, so a change shows up at the next read.
 */
import { recordsOf } from '@/base/data'
import { parseRecord, storePlain } from '@/base/storage'
import type { Id } from '@/backend/http'

interface Favorite {
  pfId: Id
  time: number
}

const key = 'facilityFavor'

const readFavorites = () => recordsOf(parseRecord<Favorite[]>(localStorage.getItem(key)))

/** The ids of the favorite facilities, the most recently added first. */
export const favoriteIds = () =>
  readFavorites()
    .sort((a, b) => b.time - a.time)
    .map(({ pfId }) => String(pfId))

export function setFacilityFavor(pfId: string, favor: boolean) {
  // The old entry is dropped even when adding, so an id isn't stored twice and adding it again
  // renews its time.
  const others = readFavorites().filter((favorite) => String(favorite.pfId) !== pfId)
  storePlain(key, favor ? [...others, { pfId, time: Date.now() }] : others)
}

export function favoritesFirst<Facility extends { pf_id: Id }>(facilities: Facility[], ids: string[]) {
  // Facilities that aren't favorites share the rank after the last favorite; the sort is stable,
  // so they keep their order.
  const rank = ({ pf_id }: Facility) => (ids.includes(String(pf_id)) ? ids.indexOf(String(pf_id)) : ids.length)
  return [...facilities].sort((a, b) => rank(a) - rank(b))
}
