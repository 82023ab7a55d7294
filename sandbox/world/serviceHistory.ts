import { defineData } from '../area.ts'

export interface Entry {
  /** A person's id. */
  member: string
  serviceId: number
}

/** What members have done with home services. */
export const serviceHistoryIn = defineData(() => ({
  favourites: [202, 404, 602].map((serviceId): Entry => ({ member: 'yijun', serviceId })),
  earlierOrders: [{ member: 'yijun', serviceId: 201 }] as Entry[],
}))
