import { readStored } from '@/base/storage'
import type { ProfileInfo } from '@/backend/communityList'
import { readMembership } from '@/backend/membership'
import { $logout } from '@/backend/signOut'
import { loginScreenOpen } from '@/shell/layers'

/** When the back end has this phone signed in in another way, the person signs in again. */
export function checkMemberSync() {
  const loginType = readMembership()?.loginType
  const known = String(readStored<ProfileInfo>('profileInfo')?.pinfo?.a_type ?? '')
  if (loginType === undefined || !known || known === String(loginType)) return
  $logout()
  void loginScreenOpen()
}
