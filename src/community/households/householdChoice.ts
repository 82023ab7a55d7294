import { computed, shallowRef, toValue, type MaybeRefOrGetter } from 'vue'
import type { RestorableHousehold } from '@/backend/records/households'

export interface CommunityGroup {
  id: string
  name: string
  households: RestorableHousehold[]
}

/** Groups the households by community, in ascending order of its id. Within a group they keep their order. */
export function byCommunity(rows: RestorableHousehold[]) {
  const communities = new Map<string, CommunityGroup>()
  for (const row of rows) {
    const community = communities.get(row.com_id) ?? { id: row.com_id, name: row.community, households: [] }
    communities.set(row.com_id, { ...community, households: [...community.households, row] })
  }
  return [...communities.values()].sort((a, b) => Number(a.id) - Number(b.id))
}

/** The state of a `HouseholdCheckList`. `selection` is `chosen` in display order. */
export function useHouseholdChoice(rows: MaybeRefOrGetter<RestorableHousehold[]>) {
  const communities = computed(() => byCommunity(toValue(rows)))
  const chosen = shallowRef<RestorableHousehold[]>([])
  const selection = computed(() =>
    communities.value.flatMap(({ households }) => households).filter((row) => chosen.value.includes(row)),
  )
  return { communities, chosen, selection }
}

export const householdIds = ({ com_id, tablet_id }: RestorableHousehold) => ({ comId: com_id, tabletId: tablet_id })
