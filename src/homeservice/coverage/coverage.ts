import { listOf } from '@/base/data'
import { formalName } from '@/base/formats'
import { readStored } from '@/base/storage'
import { communityMainGetCommunityInfo } from '@/backend/community/communityList'
import { askHost, listFrom, rethrow, type Id } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'

type Coverage = Partial<
  Pick<Service, 'serviceAddressMode' | 'CityAreaList' | 'ServiceOpenCommunity' | 'ServiceRemoveCommunity'>
>

interface Community {
  Id: Id
  City?: string | null
  Area?: string | null
}

export const goesToHousehold = (service: Coverage) => service.serviceAddressMode?.id === 2

export const coversArea = ({ CityAreaList }: Coverage, city?: string | null, area?: string | null) =>
  listOf(CityAreaList).some(
    ({ MainName, AreaList }) =>
      formalName(MainName) === formalName(city) &&
      listOf(AreaList).some(({ ParentName }) => formalName(ParentName) === formalName(area)),
  )

/** A community is covered by its area or by name, unless it is excluded by name. */
export function coversCommunity(service: Coverage, { Id, City, Area }: Community) {
  const isIn = (list?: { ComId: Id }[]) => listOf(list).some(({ ComId }) => String(ComId) === String(Id))
  if (isIn(service.ServiceRemoveCommunity)) return false
  return isIn(service.ServiceOpenCommunity) || coversArea(service, City, Area)
}

/**
 * The communities of the user's households. What the phone has stored may be old, or missing after a failed start: unless
 * it `isEnough`, the host is asked.
 */
async function readCommunities(isEnough: (communities: Community[]) => boolean): Promise<Community[]> {
  const stored = readStored<Community[]>('communityInfo')
  const communities = Array.isArray(stored) ? listOf(stored) : []
  if (isEnough(communities)) return communities
  return askHost(whileWaiting(communityMainGetCommunityInfo()), { yes: listFrom, no: () => [], unknown: rethrow })
}

/** Rejects if neither the phone nor the host can tell. */
export async function hasHousehold() {
  const communities = await readCommunities(({ length }) => length > 0)
  return communities.length > 0
}

/**
 * Whether the user can order the service. One that comes to a household must cover one of their communities. Rejects if
 * neither the phone nor the host can tell.
 */
export async function checkCoverage(service: Coverage) {
  if (!goesToHousehold(service)) return 'covered'
  const isCovered = (communities: Community[]) => communities.some((community) => coversCommunity(service, community))
  const communities = await readCommunities(isCovered)
  if (!communities.length) return 'noCommunity'
  return isCovered(communities) ? 'covered' : 'notCovered'
}
