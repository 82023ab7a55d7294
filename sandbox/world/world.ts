import { createCommunities, createHouseholds, type Community } from './communities.ts'
import type { Device } from './devices.ts'
import { createPeople, type Person } from './people.ts'

/** Everything that the hosts know about people, places and phones. */
export interface World {
  communities: Community[]
  households: ReturnType<typeof createHouseholds>
  people: Person[]
  devices: Device[]
}

export const createWorld = (): World => ({
  communities: createCommunities(),
  households: createHouseholds(),
  people: createPeople(),
  devices: [],
})

export const findPerson = (world: World, id?: string) => world.people.find((person) => person.id === id)

export const findByPhone = (world: World, phone: string) =>
  world.people.find((person) => person.phone !== '' && person.phone === phone)

/** Server time as the hosts write it. */
export function dateText(time: number) {
  const local = new Date(time - new Date(time).getTimezoneOffset() * 60_000)
  return local.toISOString().slice(0, 19).replace('T', ' ')
}
