import { computed, shallowRef, watch, type ShallowRef } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { useAdvertisingStore, type Ad } from '@/backend/store/advertising'
import { useAppStore } from '@/backend/store/appStore'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { needsAds, refreshAds } from './refreshAds'

const mediaTypes: Partial<Record<number, 'picture' | 'video'>> = { 0: 'picture', 2: 'video' }

/** Undefined for a card with nothing to show. */
function cardTypeOf({ Medias, Title }: Ad) {
  const media = Medias?.[0]
  if (media) return mediaTypes[media.MediaType]
  return Title ? 'text' : undefined
}

/** All blocks of the app share one counter, so that neighbours show different cards. */
function takeNextCard() {
  const store = useAdvertisingStore()
  const cards = store.adCardData
  const index = store.adCardShowed < cards.length ? store.adCardShowed : 0
  store.adCardShowed = index < cards.length - 1 ? index + 1 : 0
  return cards[index]
}

/** Just under 1: with fractional pixels, a fully visible element may never reach 1. */
const fullyVisible = 0.99

/** Chooses a block's card, and logs one exposure for each visit of the page in which all of `block` was seen. */
export function useAdCard(block: Readonly<ShallowRef<Element | null>>) {
  const store = useAdvertisingStore()
  const card = shallowRef<Ad>()
  const type = computed(() => (card.value && !useAppStore().communityPoc ? cardTypeOf(card.value) : undefined))
  const isAwaited = computed(() => !card.value && store.adLoading && !useAppStore().communityPoc)
  if (useAppStore().communityPoc) return { card, type, isAwaited }

  if (needsAds()) void refreshAds()
  else card.value = takeNextCard()
  watch(
    () => store.adStorage,
    () => (card.value = takeNextCard()),
  )

  const { isInFront } = usePageEvents()
  watch([block, isInFront], ([element, isShown], _, onCleanup) => {
    if (!element || !isShown) return
    const observer = new IntersectionObserver(
      (entries) => {
        if (!card.value || !entries.some(({ intersectionRatio }) => intersectionRatio >= fullyVisible)) return
        observer.disconnect()
        void $firebaseLogEvent('AD_view_ad_card', card.value.ComponentId)
      },
      { threshold: fullyVisible },
    )
    observer.observe(element)
    onCleanup(() => observer.disconnect())
  })

  return { card, type, isAwaited }
}

/** Whether an ad card follows the row at this index of a list. Never after the first row. */
export const hasAdAfter = (index: number) => index > 0 && (index + 1) % useAdvertisingStore().adIntervalBlock === 0
