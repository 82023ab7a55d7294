import type { Pricing } from '@/backend/endpoints/charging'

/** Which rate a popup explains, with the pricing of the place where it was opened. */
export interface ShownRate {
  kind: 'charging' | 'parking'
  pricing?: Pricing | null
}
