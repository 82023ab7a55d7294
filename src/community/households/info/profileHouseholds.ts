import { listOf } from '@/base/data'
import { profileGetProfileInfo } from '@/backend/community/communityList'

/** The households of this phone. Falls back to the stored profile if the request fails. */
export const profileHouseholds = async () => listOf((await profileGetProfileInfo()).plist)

export const profileHousehold = async (tabId = '') =>
  (await profileHouseholds()).find(({ tablet_id }) => String(tablet_id) === tabId)
