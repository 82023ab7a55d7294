import type { StoredFile } from '../files.ts'
import { createCards, type Card } from './cards.ts'
import { createCommunities, createHouseholds, createSerials, type Community, type Serial } from './communities.ts'
import type { Device } from './devices.ts'
import { createGifts, type Gift } from './gifts.ts'
import { createHouseholdPoints, type HouseholdPointEntry } from './householdPoints.ts'
import { createCoupons, createMemberPoints, type Coupon, type PointEntry } from './memberLedger.ts'
import { createMessages, type Message } from './messages.ts'
import { createPeople, type Person } from './people.ts'

/** Everything that the hosts know about people, places and phones. */
export interface World {
  communities: Community[]
  households: ReturnType<typeof createHouseholds>
  serials: Serial[]
  people: Person[]
  devices: Device[]
  cards: Card[]
  gifts: Gift[]
  messages: Message[]
  householdPoints: HouseholdPointEntry[]
  memberPoints: PointEntry[]
  coupons: Coupon[]
  /** By their paths on the file host. */
  uploads: Map<string, StoredFile>
  /** When the app stays closed, and why: in the fields in which it is told, and none until somebody plans one. */
  maintenances: object[]
}

export const createWorld = (): World => ({
  communities: createCommunities(),
  households: createHouseholds(),
  serials: createSerials(),
  people: createPeople(),
  devices: [],
  cards: createCards(),
  gifts: createGifts(),
  messages: createMessages(),
  householdPoints: createHouseholdPoints(),
  memberPoints: createMemberPoints(),
  coupons: createCoupons(),
  uploads: new Map(),
  maintenances: [],
})

export const findPerson = (world: World, id?: string) => world.people.find((person) => person.id === id)

export const findDevice = (world: World, code?: string) => world.devices.find((device) => device.code === code)

export const findByPhone = (world: World, phone: string) =>
  world.people.find((person) => person.phone !== '' && person.phone === phone)

/** Server time as the hosts write it. */
export function dateText(time: number) {
  const local = new Date(time - new Date(time).getTimezoneOffset() * 60_000)
  return local.toISOString().slice(0, 19).replace('T', ' ')
}

/** The same to the minute, as some hosts write it for people: "2026/03/01 18:30". */
export const minuteText = (time: number) => dateText(time).slice(0, 16).replaceAll('-', '/')
