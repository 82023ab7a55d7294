/*
 * Turns the community rows into households with one display name each, and finds a household by
 * its tablet id.
 */
import { joinTexts, recordsOf } from '@/base/data'
import { readCommunityInfo } from '@/backend/community/communityList'
import type { Id } from '@/backend/http'

export interface GuardHousehold {
  comId: string
  tabletId: Id
  /** "晴川苑-B 棟 12 樓之 3" */
  name: string
}

export async function readHouseholds() {
  const rows = await readCommunityInfo()
  return recordsOf(rows).map(({ Id, Community, TabletId, TabletNote }): GuardHousehold => ({
    comId: String(Id),
    tabletId: TabletId,
    name: joinTexts([Community, TabletNote], '-'),
  }))
}

/**
 * Ids are compared as text, so 7 finds '7'; the first match wins, and no match gives undefined.
 */
export const findHousehold = <T extends GuardHousehold>(households: T[], id?: Id) =>
  households.find(({ tabletId }) => String(tabletId) === String(id))
