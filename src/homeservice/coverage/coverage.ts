import { listOf } from '@/base/data'
import { readStored } from '@/base/storage'
import type { Id } from '@/backend/http'
import type { Service } from '@/backend/records/services'

type Coverage = Partial<
  Pick<Service, 'serviceAddressMode' | 'CityAreaList' | 'ServiceOpenCommunity' | 'ServiceRemoveCommunity'>
>

interface Community {
  Id: Id
  City?: string | null
  Area?: string | null
}

const formalName = (name?: string | null) => name?.replace('台', '臺')

export const goesToHousehold = (service: Coverage) => service.serviceAddressMode?.id === 2

export const coversArea = ({ CityAreaList }: Coverage, city?: string | null, area?: string | null) =>
  listOf(CityAreaList).some(
    ({ MainName, AreaList }) =>
      MainName === formalName(city) && listOf(AreaList).some(({ ParentName }) => ParentName === formalName(area)),
  )

/** A community is covered by its area or by name, unless it is excluded by name. */
export function coversCommunity(service: Coverage, { Id, City, Area }: Community) {
  const isIn = (list?: { ComId: Id }[]) => listOf(list).some(({ ComId }) => String(ComId) === String(Id))
  if (isIn(service.ServiceRemoveCommunity)) return false
  return isIn(service.ServiceOpenCommunity) || coversArea(service, City, Area)
}

export function readHouseholdCommunities() {
  const stored = readStored<Community[]>('communityInfo')
  return Array.isArray(stored) ? listOf(stored) : []
}

/** Whether the user can order the service. One that comes to a household must cover one of their communities. */
export function checkCoverage(service: Coverage, communities = readHouseholdCommunities()) {
  if (!goesToHousehold(service)) return 'covered'
  if (!communities.length) return 'noCommunity'
  return communities.some((community) => coversCommunity(service, community)) ? 'covered' : 'notCovered'
}
