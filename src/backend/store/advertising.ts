import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { recordsOf, type SentList } from '@/base/data'
import { timeOf } from '@/base/dates'
import { storePlain } from '@/base/storage'
import type { Id } from '../http'
import type { MemberComponent } from '../serverDriven'

/** An ad, in the format of server-driven content. */
export interface Ad extends MemberComponent {
  ComponentId: Id
}

type Slot = 'ad_card' | 'ad_bill' | 'ad_notices' | 'ad_modal'

export type AdStorage = Partial<Record<Slot, SentList<Ad>>>

export interface AdSetting {
  /** The loaded ads are stale after this date and time. */
  CacheLifetime: string
  /** The number of list rows between two ads. */
  IntervalBlock: number
}

export interface AdModalStatus {
  /** Pop-up ads are hidden until this day. */
  hideExpirationDate: string | null
  closeAdIds: { id: Id; endDate: string }[]
}

/** The pop-up ads that are active now, in the shape that the home page needs. */
const currentAdModals = (ads: Ad[], now = Date.now()) =>
  ads.flatMap(({ ComponentId, Title, Additional, Medias, Operations, SubComponents }) => {
    const { Start, End, DynamicData } = Additional ?? {}
    if (!Start || !End || !(timeOf(Start.DateTime) <= now && now <= timeOf(End.DateTime))) return []
    return {
      componentId: ComponentId,
      title: Title,
      subtitle: DynamicData?.Subtitle,
      isTop: DynamicData?.IsTop,
      startDate: Start.DateTime,
      endDate: End.DateTime,
      image: Medias?.[0]?.Path,
      close: { reaction: { GoogleAnalytics: Operations?.[0]?.Reaction?.GoogleAnalytics } },
      buttons: recordsOf(SubComponents)
        .map(({ ComponentId, Title, Reaction }) => ({
          componentId: ComponentId,
          title: Title,
          reaction: {
            Path: Reaction?.Path === 'noRedirect' ? null : Reaction?.Path,
            GoogleAnalytics: Reaction?.GoogleAnalytics,
          },
        }))
        .reverse(),
    }
  })

export type AdModal = ReturnType<typeof currentAdModals>[number]

/** The member's ads, grouped by placement. */
export const useAdvertisingStore = defineStore('advertising', () => {
  const adLoading = ref(false)
  const adSetting = ref<AdSetting | null>(null)
  const adStorage = ref<AdStorage | null>(null)
  /** Rotation counter: each ad card takes the next ad. */
  const adCardShowed = ref(0)
  const adModalStatus = ref<AdModalStatus | null>(null)

  const slot = (name: Slot) => computed(() => recordsOf(adStorage.value?.[name]))

  function setAdModalStatus(status: AdModalStatus) {
    adModalStatus.value = status
    storePlain('adModalStatus', status)
  }

  function resetAdvertising() {
    adLoading.value = false
    adSetting.value = null
    adStorage.value = null
    adCardShowed.value = 0
  }

  return {
    adLoading,
    adSetting,
    adCacheLifetime: computed(() => adSetting.value?.CacheLifetime ?? ''),
    adIntervalBlock: computed(() => adSetting.value?.IntervalBlock ?? 3),
    adStorage,
    adCardData: slot('ad_card'),
    adBillData: slot('ad_bill'),
    adNoticesData: slot('ad_notices'),
    /** Not a `computed`, because the result also depends on the time. */
    currentModals: () => currentAdModals(recordsOf(adStorage.value?.ad_modal)),
    adCardShowed,
    adModalStatus,
    setAdModalStatus,
    resetAdvertising,
  }
})
