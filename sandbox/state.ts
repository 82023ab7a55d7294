/*
 * Creates the state that the hosts share and puts it back to its seeded start. A reset changes the
 * same `State` object in place, so those who hold it go on working, but it swaps `world` and
 * `codes` for new ones. Tokens, pushes, open connections and vendor users are left as they are.
 */
import { Codes } from './codes.ts'
import { ChatHub } from './hosts/chatHub.ts'
import { createDatabases } from './hosts/database.ts'
import { Announcements } from './hosts/maintenance.ts'
import type { VendorUsers } from './hosts/pushVendor.ts'
import type { Keys } from './keys.ts'
import { areas } from './loadAreas.ts'
import { Pushes } from './pushes.ts'
import { Connections } from './sockets.ts'
import { Tokens } from './tokens.ts'
import { addHouseholds, signIn } from './world/devices.ts'
import { keepPush } from './world/messages.ts'
import { createWorld, findPerson, type World } from './world/world.ts'

/** All that the hosts remember while the sandbox runs. */
export interface State {
  world: World
  tokens: Tokens
  codes: Codes
  pushes: Pushes
  chatHub: ChatHub
  announcements: Announcements
  databases: ReturnType<typeof createDatabases>
  connections: Connections
  vendorUsers: VendorUsers
  keys: Keys
}

function createSeededWorld() {
  const world = createWorld()
  // Areas add their data to the finished base world, in the order of the list; an area without a
  // seed is skipped.
  for (const { seed } of areas) seed?.(world)
  return world
}

export function createState(keys: Keys) {
  const state: State = {
    keys,
    world: createSeededWorld(),
    tokens: new Tokens(),
    codes: new Codes(),
    pushes: new Pushes((push, pushId) => {
      // Read from `state` at each push, since a world captured earlier would be the old one after
      // a reset.
      const { messages, devices } = state.world
      const phone = devices.find((device) => device.pushId === pushId)
      // A push without an id, or to a known phone, is kept among the messages. One to an id that
      // no phone has passes through unkept.
      return pushId === undefined || phone ? keepPush(messages, push, phone?.code) : push
    }),
    chatHub: new ChatHub(),
    announcements: new Announcements(),
    databases: createDatabases(),
    connections: new Connections(),
    vendorUsers: new Map(),
  }
  return state
}

/**
 * Back to the first day. Phones stay registered and signed in, so that running apps go on. A phone that nobody is signed
 * in on keeps its households, since no account tells which it had.
 */
export function resetState(state: State) {
  // Taken before the world is replaced, or the old phones would be lost.
  const { devices } = state.world
  state.world = createSeededWorld()
  state.codes = new Codes()
  state.chatHub.reset()
  state.announcements.withdraw()
  for (const database of Object.values(state.databases)) database.reset()
  for (const device of devices) {
    const person = findPerson(state.world, device.member)
    // Copied without households and member, so that `signIn` fills them in from the new world
    // instead of adding to the old ones.
    const known = { ...device, households: [], defaultCommunity: undefined, member: undefined }
    state.world.devices.push(known)
    if (person) signIn(state.world, known, person, device.loginType)
    else addHouseholds(state.world, known, device.households)
  }
}
