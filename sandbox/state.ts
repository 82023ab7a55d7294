import { Codes } from './codes.ts'
import { Tokens } from './tokens.ts'
import { signIn } from './world/devices.ts'
import { createWorld, findPerson, type World } from './world/world.ts'

/** All that the hosts remember while the sandbox runs. */
export interface State {
  world: World
  tokens: Tokens
  codes: Codes
  /** The key of the services that ask for one. */
  apiKey: string
}

export const createState = (apiKey: string): State => ({
  apiKey,
  world: createWorld(),
  tokens: new Tokens(),
  codes: new Codes(),
})

/** Back to the first day. Phones stay registered and signed in, so that running apps go on. */
export function resetState(state: State) {
  const { devices } = state.world
  state.world = createWorld()
  state.codes = new Codes()
  for (const device of devices) {
    const person = findPerson(state.world, device.member)
    const known = { ...device, households: [], defaultCommunity: undefined, member: undefined }
    state.world.devices.push(known)
    if (person) signIn(state.world, known, person, device.loginType)
  }
}
