import { useCommunityHubStore } from '../communityHubStore'

/** The campaign has ended, so the sample extends it. */
export function extendMascotCampaign() {
  useCommunityHubStore().activityMascotStatus = { expirationDate: '2099/12/31', hideExpirationDate: null }
}
