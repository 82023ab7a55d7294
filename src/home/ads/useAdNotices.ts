import { computed, ref, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { storePlain } from '@/base/storage'
import type { Id } from '@/backend/http'
import { useAdvertisingStore } from '@/backend/store/advertising'
import { useAppStore } from '@/backend/store/appStore'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { prefersReducedMotion } from '@/ui/reducedMotion'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { orderNotices } from './adRules'
import { refreshAds } from '@/ads/refreshAds'

const turnInterval = 6000

/** The text ads below the home page's bar. Also loads the ads for the popup whenever the page comes to the front. */
export function useAdNotices() {
  const store = useAppStore()
  const ads = useAdvertisingStore()
  const turns = ref(0)
  const isClosed = ref(false)
  const { isInFront } = usePageEvents({ pageAfterOut: () => turns.value++ })

  const notices = computed(() => (isClosed.value ? [] : orderNotices(ads.adNoticesData)))
  const notice = computed(() => notices.value[turns.value % notices.value.length])

  /** Keeps room for the strip during the first load, unless it had no notices last time, so that the page doesn't jump. */
  const isExpected = ref(localStorage.getItem('hasAdNotices') !== 'false')
  watch(
    () => ads.adLoading,
    (isLoading) => {
      if (isLoading) return
      isExpected.value = false
      storePlain('hasAdNotices', ads.adNoticesData.length > 0)
    },
  )

  // A new phone gets its device code after the start, and its community list then.
  watch(
    [isInFront, () => store.comInfo, () => store.loginStatus, reconnections],
    () => isInFront.value && $getLocalStorageControl('code') && refreshAds(),
    { immediate: true },
  )

  let lastSeen: Id | undefined
  watch(
    [isInFront, notice],
    ([isSeen, shown], _, onCleanup) => {
      if (!isSeen || !shown) return
      if (shown.ComponentId !== lastSeen) void $firebaseLogEvent('AD_view_ad_notices', shown.ComponentId)
      lastSeen = shown.ComponentId
      if (notices.value.length < 2 || prefersReducedMotion()) return
      const timer = setTimeout(() => turns.value++, turnInterval)
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )

  const isAwaited = computed(() => isExpected.value && !isClosed.value && !ads.adStorage && store.onLineType)
  const isShown = computed(() => Boolean(notice.value || isAwaited.value))
  return { notice, isShown, close: () => (isClosed.value = true) }
}
