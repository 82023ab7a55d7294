import { communityMainGetCommunityInfo } from '@/backend/community/communityList'
import { listFrom } from '@/backend/http'

/** The member's households in a community. */
export const readHouseholds = async (comId: string) =>
  listFrom(await communityMainGetCommunityInfo())
    .filter(({ Id }) => String(Id) === comId)
    .map(({ TabletId, TabletNote }) => ({ id: String(TabletId), name: TabletNote }))
