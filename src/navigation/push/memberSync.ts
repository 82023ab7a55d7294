import { raiseAppEvent } from '@/base/events'
import { storedProfile } from '@/backend/community/communityList'
import { readMembership } from '@/backend/session/membership'
import { endExpiredSession } from '@/backend/session/signOut'
import { isUnbindingDue } from '@/backend/session/unbinding'

/** Asks for a new sign-in if the back end has another sign-in type on record for this device. */
export function checkMemberSync() {
  const loginType = readMembership()?.loginType
  const known = String(storedProfile()?.pinfo?.a_type ?? '')
  if (loginType === undefined || !known || known === String(loginType) || isUnbindingDue()) return
  endExpiredSession()
  raiseAppEvent('sessionExpired')
}
