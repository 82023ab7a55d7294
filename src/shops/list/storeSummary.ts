import type { Id } from '@/backend/http'

/** What the row of a store shows, in each of the three directories. */
export interface StoreSummary {
  id: Id
  picture: string | null | undefined
  name: string
  description: string
  distance: string
  /** Left out until somebody has rated the store. */
  score?: number | string
  isSpecial?: boolean
  isNew?: boolean
}
