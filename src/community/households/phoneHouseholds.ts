import { tabletGetUserCommunityTablet, type RestorableHousehold } from '@/backend/endpoints/households'
import { listFrom, type Id } from '@/backend/http'

/** This phone's households. Unlike the stored profile, it rejects if the host can't be asked. */
export const readHouseholds = async (): Promise<RestorableHousehold[]> =>
  listFrom(await tabletGetUserCommunityTablet()).map((row) => ({ ...row, com_id: row.id }))

interface HouseholdIds {
  com_id: Id
  tablet_id: Id
}

export const isAmong = (households: HouseholdIds[], { com_id, tablet_id }: HouseholdIds) =>
  households.some((other) => String(other.com_id) === String(com_id) && String(other.tablet_id) === String(tablet_id))
