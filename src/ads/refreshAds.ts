import { timeOf } from '@/base/dates'
import { appUserGetAd } from '@/backend/endpoints/ads'
import { useAdvertisingStore } from '@/backend/store/advertising'

const store = useAdvertisingStore()

/** True when there are no ads or they have expired, and no request is running. */
export const needsAds = () => !store.adLoading && (!store.adStorage || Date.now() > timeOf(store.adCacheLifetime))

/**
 * Loads the ads of every slot if they are needed. Never rejects. Don't call it again when the answer is stored: with a
 * wrong clock, fresh ads count as expired and it would load without end.
 */
export async function refreshAds() {
  if (!needsAds()) return
  store.adLoading = true
  await appUserGetAd().catch(() => undefined)
  store.adLoading = false
}
