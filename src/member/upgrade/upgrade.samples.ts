import { useMemberUpgradeStore } from '@/backend/store/memberUpgrade'
import { inviteToUpgrade } from '@/shell/memberUpgrade/memberUpgrade'

/** The member has accepted the invitation to upgrade. */
export function upgradeStarted() {
  const upgrade = useMemberUpgradeStore()
  inviteToUpgrade()
  upgrade.setIsMemberUpgradeFirstWelcomeModalOpen(false)
  upgrade.isMemberUpgradeProgress = true
}

/** The token only lets the password page open; the sandbox refuses it on submit, like an expired one. */
export function upgradePhoneVerified() {
  upgradeStarted()
  return { passwordToken: 'sample' }
}
