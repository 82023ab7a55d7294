import { joinTexts, listOf } from '@/base/data'
import { formalName } from '@/base/formats'
import type { CommunityInfo } from '@/backend/records/households'
import type { Service } from '@/backend/records/services'
import { coversCommunity } from '../coverage/coverage'

/** The device's households with formal place names. `able` tells whether the service comes there. */
export const householdsFor = (service: Service, households: CommunityInfo[]) =>
  households.map((household) => ({
    ...household,
    City: formalName(household.City),
    Area: formalName(household.Area),
    Address: formalName(household.Address),
    able: coversCommunity(service, household),
    ContactFlagPriceOptionList: listOf(household.ContactFlagPriceOptionList),
    CommunityAddressList: listOf(household.CommunityAddressList).map(({ City, Area, Road }) => ({
      City: formalName(City),
      Area: formalName(Area),
      Road: formalName(Road),
    })),
  }))

export type Household = ReturnType<typeof householdsFor>[number]
export type Street = Household['CommunityAddressList'][number]

/** The street and the unit, such as "文化路二段 88 號 (B 棟 12 樓之 3)". */
export function householdAddress({ City, Area, Address, TabletNote }: Household, street: Street | null) {
  const road = street?.Road ?? Address.replace(City, '').replace(Area, '')
  return joinTexts([road, TabletNote && `(${TabletNote})`])
}
