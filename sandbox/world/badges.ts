import { defineData } from '../area.ts'
import type { Community } from './communities.ts'
import type { World } from './world.ts'

/** Counters by tool id, for badges that are computed from an area's data. They get the ids of a phone's households. */
export const badgeCountersIn = defineData(() => new Map<number, (households: number[]) => number>())

/** The tools of a community with their badge counts, as a phone with these households sees them. */
export function toolBadges(world: World, community: Community, households: { id: number; community: string }[]) {
  const ids = households.filter((household) => household.community === community.id).map(({ id }) => id)
  const counts = { ...community.tools }
  for (const [tool, count] of badgeCountersIn(world)) if (tool in counts) counts[tool] = count(ids)
  return counts
}
