import { validGetApiServiceAccountTabletByExternalMap } from '@/backend/endpoints/households'
import { listFrom, type Id } from '@/backend/http'
import { t } from './texts'

export interface RestorableHousehold {
  com_id: string
  community: string
  tablet_id: Id
  tablet_note: string
}

/** The member's households that this phone doesn't have yet; none when they can't be asked for. */
export function restorableHouseholds(): Promise<RestorableHousehold[]> {
  return validGetApiServiceAccountTabletByExternalMap()
    .then(listFrom)
    .catch(() => [])
}

const excludedInviteCommunityIds: string[] = []

const getExcludedInviteCommunityNames = () => [
  t('ConstructionCheckIn.SeniorClub.ReceptionCenter'),
  t('ConstructionCheckIn.SeniorClub.MainTitle'),
]

/** False for places where nobody has a family of their own. */
export const isShareable = ({ com_id, community }: Pick<RestorableHousehold, 'com_id' | 'community'>) =>
  !excludedInviteCommunityIds.includes(com_id) && !getExcludedInviteCommunityNames().includes(community)
