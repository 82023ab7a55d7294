import { listOf } from '@/base/data'
import { parseRecord, storePlain } from '@/base/storage'
import type { Id } from '@/backend/http'

// What the win-back sheets remember across visits: which services were viewed, and which sheets were declined.

interface Review {
  service_id: Id
  date: number
}

export interface Leave {
  type_id: Id
  page: 'serviceIntro' | 'serviceOption'
  /** Which sheet was declined; only on the option page. */
  type?: 'Consultation' | 'ReceiveGift'
}

interface RegainData {
  reviewProduct: Review[]
  leaveTimes: (Leave & { date: number })[]
}

const key = 'regainData'
const day = 24 * 60 * 60_000
const reviewWindow = 7 * day
const leaveWindow = 30 * day

const read = () => parseRecord<Partial<RegainData>>(localStorage.getItem(key)) ?? {}
const write = (change: Partial<RegainData>) => storePlain(key, { ...read(), ...change })
const entriesOf = <Entry>(list?: Entry[]) => (Array.isArray(list) ? listOf(list) : [])
const isSame = (a: Id, b: Id) => String(a) === String(b)

/** The log without this service's entries that are too old. */
const keptReviews = (serviceId: Id, now: number) =>
  entriesOf(read().reviewProduct).filter(
    (entry) => !isSame(entry.service_id, serviceId) || entry.date > now - reviewWindow,
  )

/** The log without this service type's entries that are too old. */
const keptLeaves = (typeId: Id, now: number) =>
  entriesOf(read().leaveTimes).filter((entry) => !isSame(entry.type_id, typeId) || entry.date > now - leaveWindow)

export const recordReview = (service_id: Id, now: number) =>
  write({ reviewProduct: [...keptReviews(service_id, now), { service_id, date: now }] })

/** How often the service was viewed in the last seven days. */
export const countReviews = (serviceId: Id, now: number) =>
  keptReviews(serviceId, now).filter(({ service_id }) => isSame(service_id, serviceId)).length

export const recordLeave = (leave: Leave, now: number) =>
  write({ leaveTimes: [...keptLeaves(leave.type_id, now), { ...leave, date: now }] })

/** How often the user left this page through this kind of sheet in the last 30 days. */
export const countLeaves = ({ type_id, page, type }: Leave, now: number) =>
  keptLeaves(type_id, now).filter(
    (entry) => isSame(entry.type_id, type_id) && entry.page === page && entry.type === type,
  ).length
