import { joinTexts, recordsOf } from '@/base/data'
import { readCommunityInfo } from '@/backend/community/communityList'
import { tabletGetUserCommunityTablet } from '@/backend/endpoints/households'
import { listFrom, type Id } from '@/backend/http'
import type { RestorableHousehold } from '@/backend/records/households'

export interface PhoneHousehold {
  comId: string
  tabletId: Id
  /** "B 棟 12 樓之 3" */
  tabletNote: string
  /** "晴川苑-B 棟 12 樓之 3" */
  name: string
}

/** This phone's households. The host is asked only after a change. */
export async function readHouseholds() {
  const rows = await readCommunityInfo()
  return recordsOf(rows).map(({ Id, Community, TabletId, TabletNote }): PhoneHousehold => ({
    comId: String(Id),
    tabletId: TabletId,
    tabletNote: TabletNote,
    name: joinTexts([Community, TabletNote], '-'),
  }))
}

export const findHousehold = <T extends PhoneHousehold>(households: T[], id?: Id) =>
  households.find(({ tabletId }) => String(tabletId) === String(id))

/** For a decision that needs the host's present list: rejects if the host can't be asked. */
export const readHouseholdsNow = async (): Promise<RestorableHousehold[]> =>
  listFrom(await tabletGetUserCommunityTablet()).map((row) => ({ ...row, com_id: row.id }))

interface HouseholdIds {
  com_id: Id
  tablet_id: Id
}

export const isAmong = (households: HouseholdIds[], { com_id, tablet_id }: HouseholdIds) =>
  households.some((other) => String(other.com_id) === String(com_id) && String(other.tablet_id) === String(tablet_id))
