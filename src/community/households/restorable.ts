import { validGetApiServiceAccountTabletByExternalMap } from '@/backend/endpoints/households'
import { listFrom, type Id } from '@/backend/http'
import { t } from './texts'

export interface RestorableHousehold {
  com_id: string
  community: string
  tablet_id: Id
  tablet_note: string
}

/** The member's households that this device doesn't have yet; empty if the request fails. */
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

/** False for communities whose households can't be shared with family members. */
export const isShareable = ({ com_id, community }: Pick<RestorableHousehold, 'com_id' | 'community'>) =>
  !excludedInviteCommunityIds.includes(com_id) && !getExcludedInviteCommunityNames().includes(community)
