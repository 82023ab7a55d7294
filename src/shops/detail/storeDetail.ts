/** A store as the detail page shows it, whichever directory it is from. */
export interface StoreDetail {
  name: string
  picture: string | null | undefined
  /** As the host sends it. */
  score: number | string
  isSpecial?: boolean
  /** The name of the community that recommends it. */
  community?: string
  contacts: Contact[]
  photos: string[]
  offer: { text: string | null | undefined; pictures: string[] }
  subtitle: string | null | undefined
  introduction: string | null | undefined
  period?: { text: string; isExpired: boolean }
  note: string | null | undefined
}

export interface Contact {
  kind: 'phone' | 'address' | 'web'
  text: string
  /** The phone number, the place to search for, or the URL. */
  target: string
}

/** The user's own rating of a store. */
export interface RatingCalls {
  /** 0 if there is none. */
  read: () => Promise<number>
  /** Both resolve to false if the host refuses the rating. */
  add: (score: number) => Promise<boolean>
  change: (score: number) => Promise<boolean>
}

export interface StoreSource {
  read: () => Promise<StoreDetail>
  rating: RatingCalls
}
