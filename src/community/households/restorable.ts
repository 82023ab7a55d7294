import { validGetApiServiceAccountTabletByExternalMap } from '@/backend/endpoints/households'
import { askHost, listFrom } from '@/backend/http'
import type { RestorableHousehold } from '@/backend/records/households'
import navigationTexts from '@/navigation/zhTW.json'

/** The member's households that this device doesn't have yet; undefined if the host can't tell. */
export const restorableHouseholds = (): Promise<RestorableHousehold[] | undefined> =>
  askHost(validGetApiServiceAccountTabletByExternalMap().then(listFrom), {
    yes: (households) => households,
    no: () => [],
    unknown: () => undefined,
  })

const excludedInviteCommunityIds: string[] = []

// Servers name communities in Chinese, whatever the app's language.
const { MainTitle, ReceptionCenter } = navigationTexts.ConstructionCheckIn.SeniorClub

export const isSeniorClubCommunity = (name: string) => name === MainTitle

/** False for communities whose households can't be shared with family members. */
export const isShareable = ({ com_id, community }: Pick<RestorableHousehold, 'com_id' | 'community'>) =>
  !excludedInviteCommunityIds.includes(com_id) && !isSeniorClubCommunity(community) && community !== ReceptionCenter
