import { validGetApiServiceAccountTabletByExternalMap, type RestorableHousehold } from '@/backend/endpoints/households'
import { askHost, listFrom } from '@/backend/http'
import navigationTexts from '@/navigation/zhTW.json'
import { $alert } from '@/shell/dialogs/dialogs'
import { outcomesTold } from '@/shell/dialogs/outcomes'
import { quietMoment } from '@/shell/notices/interruptions'
import { t } from './texts'

async function tellUnknown() {
  await outcomesTold() // of the sign-in, which has just asked
  await quietMoment()
  $alert(t('RestoreTablet.Unknown'))
}

/** The member's households that this device doesn't have yet. If nobody can tell, says so and where to look later. */
export const restorableHouseholds = () =>
  askHost(validGetApiServiceAccountTabletByExternalMap().then(listFrom), {
    yes: (households) => households,
    no: (): RestorableHousehold[] => [],
    unknown(): RestorableHousehold[] {
      void tellUnknown()
      return []
    },
  })

const excludedInviteCommunityIds: string[] = []

// Servers name communities in Chinese, whatever the app's language.
const { MainTitle, ReceptionCenter } = navigationTexts.ConstructionCheckIn.SeniorClub

export const isSeniorClubCommunity = (name: string) => name === MainTitle

/** False for communities whose households can't be shared with family members. */
export const isShareable = ({ com_id, community }: Pick<RestorableHousehold, 'com_id' | 'community'>) =>
  !excludedInviteCommunityIds.includes(com_id) && !isSeniorClubCommunity(community) && community !== ReceptionCenter
