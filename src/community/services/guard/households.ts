/*
 * Reads the households of this device from storage or, failing that, from the back end, and finds
 * one of them by its tablet id.
 */
import { recordsOf } from '@/base/data'
import { readStored } from '@/base/storage'
import { communityMainGetCommunityInfo, type CommunityInfo } from '@/backend/community/communityList'
import { listFrom, type Id } from '@/backend/http'

export interface GuardHousehold {
  comId: string
  tabletId: Id
  /** "晴川苑-B 棟 12 樓之 3" */
  name: string
}

/** This device's households. They are requested only if start-up hasn't stored them yet. */
export async function readHouseholds() {
  // Only a missing entry leads to a request: a stored empty list is used as it is and gives no
  // households.
  const rows = readStored<CommunityInfo[]>('communityInfo') ?? listFrom(await communityMainGetCommunityInfo())
  return recordsOf(rows).map(({ Id, Community, TabletId, TabletNote }): GuardHousehold => ({
    comId: Id,
    tabletId: TabletId,
    name: `${Community}-${TabletNote}`,
  }))
}

export const findHousehold = <T extends GuardHousehold>(households: T[], id?: Id) =>
  households.find(({ tabletId }) => String(tabletId) === String(id))
