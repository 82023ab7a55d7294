import { useCommunityHubStore } from '../communityHubStore'

/** The campaign has ended, so the sample extends it. */
export const extendMascotCampaign = () =>
  useCommunityHubStore().$patch({ activityMascotStatus: { expirationDate: '2099/12/31', hideExpirationDate: null } })
