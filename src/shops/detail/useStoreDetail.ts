/*
 * Loads one store for its detail page, whichever source it comes from, and joins it with the
 * user's own rating. Entering the page starts the first load, which reads the store and the rating
 * side by side. An accepted rating loads both again, so that the store's score is fresh. Contacts
 * are opened through a table with one opener for each kind.
 */
import { reactive } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { url } from '@/backend/http'
import { openInSystem } from '@/device/openAddress'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { openWebPage } from '@/shell/webPages'
import { completeLink } from '@/ui/content/completeLink'
import type { Contact, StoreSource } from './storeDetail'
import { useRating } from './useRating'

/** Stores and community staff write the links, so they aren't trusted. */
export const contactOpeners: Record<Contact['kind'], (target: string) => unknown> = {
  address: (place) => openInSystem(EnvConfig.MapSearchUrl + url`?q=${place}`),
  phone: (number) => openInSystem(`tel:${number.replaceAll('#', '%23')}`), // a raw # would cut off the extension
  web: (link) => openWebPage(completeLink(link) ?? link),
}

const labels = { address: '前往地圖', phone: '撥打電話', web: '前往網頁' }

export type StoreRating = ReturnType<typeof useStoreDetail>['rating']

/** After `offlineDelay` ms, a store that can't be loaded offline is left again. */
export function useStoreDetail(source: StoreSource, offlineDelay: number) {
  const page = usePageNavigation()

  function read() {
    // Not awaited, so a slow or failed rating doesn't hold up the store. `rating` is declared
    // further down, which works only because `immediate: false` keeps `read` from running during
    // setup.
    void rating.load()
    return source.read()
  }

  const { data: detail, ...request } = useLoad(read, null, {
    immediate: false,
    onError: () => page.backIfOffline(offlineDelay),
  })
  // `reactive` unwraps the refs inside, so users of `StoreRating` read `rating.stars` without
  // `.value`.
  const rating = reactive(useRating(source.rating, () => request.load()))
  // Coming back to a page that has its store doesn't load it again.
  usePageEvents({ pageAfterIn: () => detail.value ?? request.load() })

  function openLink({ kind, target }: Contact) {
    void $firebaseLogEvent('周邊店家', labels[kind])
    contactOpeners[kind](target)
  }

  return { detail, ...request, rating, openLink }
}
