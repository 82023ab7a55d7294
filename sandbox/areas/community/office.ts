import { Refusal, type Request } from '../../endpoint.ts'
import type { State } from '../../state.ts'
import { householdsOf } from '../../world/devices.ts'
import type { World } from '../../world/world.ts'

// What the tools that the management office runs have in common.

/** The ids of the phone's households in a community, by default the request's `ComId`. */
export function ownHouseholds({ world, device, text }: Request, comId = text('ComId')) {
  const own = householdsOf(world, device).filter(({ community }) => community === comId)
  if (!own.length) throw new Refusal(404001, '此裝置沒有開通這個社區')
  return own.map(({ id }) => id)
}

export function findHousehold(world: World, id: number) {
  const household = world.households.find((household) => household.id === id)
  const community = world.communities.find(({ id }) => id === household?.community)
  if (!household || !community) throw new Refusal(404000, '找不到這個戶別')
  return { household, community }
}

/** Sends a push to every phone of a household. */
export function notifyHousehold(
  { world, pushes }: Pick<State, 'world' | 'pushes'>,
  householdId: number,
  { message, Details, ...data }: { message: string; FeatureName: string; Id?: number; Details?: object },
) {
  const { community } = findHousehold(world, householdId)
  const additionalData = { ...data, Details: { ComId: community.id, ...Details } }
  for (const { households, pushId } of world.devices)
    if (households.includes(householdId)) pushes.send({ title: community.name, message, additionalData }, pushId)
}
