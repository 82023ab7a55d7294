import { defineStore } from 'pinia'
import { ref } from 'vue'
import type { OpenFeature } from '@/backend/endpoints/communities'
import { memberRef } from '@/backend/store/state'

/** Days as "YYYY/MM/DD". The mascot shows from `hideExpirationDate`, if set, until `expirationDate`. */
export interface MascotStatus {
  expirationDate: string
  hideExpirationDate: string | null
}

export const useCommunityHubStore = defineStore('communityHub', () => {
  /** Which features are open in which community; null until it is loaded. */
  const communityAuthData = memberRef<OpenFeature[] | null>(null)
  const activityMascotStatus = ref<MascotStatus | null>(null)
  return { communityAuthData, activityMascotStatus }
})
