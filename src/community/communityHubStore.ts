import type { OpenFeature } from '@/backend/endpoints/communities'
import { memberState, shared, state } from '@/backend/store/state'

/** Days as "YYYY/MM/DD". The mascot shows from `hideExpirationDate`, if set, until `expirationDate`. */
export interface MascotStatus {
  expirationDate: string
  hideExpirationDate: string | null
}

export const useCommunityHubStore = shared(() => {
  /** Which features are open in which community; null until it is loaded. */
  const [communityAuthData, setCommunityAuthData] = memberState<OpenFeature[] | null>(null)
  const [activityMascotStatus, setActivityMascotStatus] = state<MascotStatus | null>(null)
  return { communityAuthData, setCommunityAuthData, activityMascotStatus, setActivityMascotStatus }
})
