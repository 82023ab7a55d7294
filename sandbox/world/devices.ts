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

/** Binds a member to a phone. What the member has on other phones can be brought over afterwards. */
export function bind(device: Device, person: Person, loginType: Person['loginType'] = loginTypes.phone) {
  device.member = person.id
  device.loginType = loginType
}

/** A phone that the member has long used: it has all of their households. */
export function signIn(world: World, device: Device, person: Person, loginType: Person['loginType']) {
  const own = world.households.filter(({ residents }) => residents.includes(person.id)).map(({ id }) => id)
  bind(device, person, loginType)
  addHouseholds(world, device, own.reverse()) // the first one is the newest, which hosts name first
}

/** Ends the binding. With `households`, they all leave the phone too. */
export function signOut(world: World, device: Device, { households }: { households: boolean }) {
  device.member = undefined
  device.loginType = loginTypes.visitor
  if (households) removeHouseholds(world, device, () => true)
}

/** The households also go to the account of a member who is signed in on the phone. */
export function addHouseholds(world: World, device: Device, ids: number[]) {
  const { member } = device
  device.households = [...new Set([...device.households, ...ids])]
  for (const { id, residents } of world.households)
    if (member && ids.includes(id) && !residents.includes(member)) residents.push(member)
  chooseDefault(world, device)
}

export function removeHouseholds(world: World, device: Device, leaves: (household: Household) => boolean) {
  const rest = householdsOf(world, device).filter((household) => !leaves(household))
  device.households = rest.map(({ id }) => id)
  chooseDefault(world, device)
}

/** The default community stays while the phone has a household in it. */
function chooseDefault(world: World, device: Device) {
  const communities = communitiesOf(world, device)
  if (!communities.some((id) => id === device.defaultCommunity)) device.defaultCommunity = communities[0]
}

export const householdsOf = (world: World, { households }: Device): Household[] =>
  world.households.filter(({ id }) => households.includes(id))

/** The ids of the communities in which the phone has a household. */
export const communitiesOf = (world: World, device: Device) =>
  householdsOf(world, device).map(({ community }) => community)
