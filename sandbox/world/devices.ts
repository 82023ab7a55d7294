import { randomInt } from 'node:crypto'
import type { Household } from './communities.ts'
import { loginTypes, type Person } from './people.ts'
import type { World } from './world.ts'

/** A phone with the app. Households are activated on phones, with or without a member who is signed in. */
export interface Device {
  /** 16 capital letters and digits. */
  code: string
  uuid: string
  pushId: string
  platform: string
  model: string
  system: string
  appVersion: string
  registeredAt: number
  member?: string
  /** How the member signed in on this phone. */
  loginType: Person['loginType']
  households: number[]
  defaultCommunity?: string
}

const letters = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

export function registerDevice(world: World, about: Pick<Device, 'uuid' | 'pushId' | 'platform' | 'model' | 'system'>) {
  const device: Device = {
    ...about,
    code: Array.from({ length: 16 }, () => letters[randomInt(letters.length)]).join(''),
    appVersion: '',
    registeredAt: Date.now(),
    loginType: loginTypes.visitor,
    households: [],
  }
  world.devices.push(device)
  return device
}

/** Binds a member to a phone and brings the member's households along. */
export function signIn(
  world: World,
  device: Device,
  person: Person,
  loginType: Person['loginType'] = loginTypes.phone,
) {
  const own = world.households.filter(({ residents }) => residents.includes(person.id)).map(({ id }) => id)
  device.member = person.id
  device.loginType = loginType
  device.households = [...new Set([...device.households, ...own])]
  device.defaultCommunity ??= householdsOf(world, device)[0]?.community
}

/** Ends the binding. With `households`, those that came with the member leave the phone too. */
export function signOut(world: World, device: Device, { households }: { households: boolean }) {
  const { member } = device
  device.member = undefined
  device.loginType = loginTypes.visitor
  if (!households || !member) return
  device.households = householdsOf(world, device)
    .filter(({ residents }) => !residents.includes(member))
    .map(({ id }) => id)
  device.defaultCommunity = householdsOf(world, device)[0]?.community
}

export const householdsOf = (world: World, { households }: Device): Household[] =>
  world.households.filter(({ id }) => households.includes(id))
