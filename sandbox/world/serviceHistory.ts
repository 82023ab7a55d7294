import { defineData } from '../area.ts'

interface Entry {
  /** A person's id. */
  member: string
  serviceId: number
}

export interface Consultation extends Entry {
  id: number
  /** What is wrong with it: its chat room can't be created, or the host has lost its id too. */
  lacks?: 'room' | 'id'
}

/** What members have done with home services. */
export const serviceHistoryIn = defineData(() => ({
  favourites: [202, 404, 602].map((serviceId): Entry => ({ member: 'yijun', serviceId })),
  earlierOrders: [{ member: 'yijun', serviceId: 201 }] as Entry[],
  /** Unfinished consultations with a vendor. */
  vendorConsultations: [{ member: 'yijun', serviceId: 403 }] as Entry[],
  /** Open consultations with the platform's customer service. */
  platformConsultations: [
    { id: 7001, member: 'yijun', serviceId: 401 },
    { id: 7002, member: 'zhihao', serviceId: 401, lacks: 'room' },
    { id: 7003, member: 'jiahao', serviceId: 401, lacks: 'id' },
  ] as Consultation[],
}))
