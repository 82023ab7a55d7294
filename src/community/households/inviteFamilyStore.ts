import { memberState, shared } from '@/backend/store/state'

/** The community and household that a family member is invited to. */
export const useInviteFamilyStore = shared(() => {
  const [inviteFamilyCommunity, setInviteFamilyCommunity] = memberState({ name: '', id: '' })
  const [inviteFamilyTablet, setInviteFamilyTablet] = memberState({ name: '', id: '' })
  return { inviteFamilyCommunity, setInviteFamilyCommunity, inviteFamilyTablet, setInviteFamilyTablet }
})
