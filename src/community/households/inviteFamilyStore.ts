import { defineStore } from 'pinia'
import { memberRef } from '@/backend/store/state'

/** The community and household that a family member is invited to. */
export const useInviteFamilyStore = defineStore('inviteFamily', () => {
  const inviteFamilyCommunity = memberRef({ name: '', id: '' })
  const inviteFamilyTablet = memberRef({ name: '', id: '' })
  return { inviteFamilyCommunity, inviteFamilyTablet }
})
