import { $setLocalStorage, storeText } from '@/base/storage'
import { profileGetProfileInfo } from '../community/communityList'
import { accountPersonalInfo } from '../endpoints/account'
import { $checkMembership, memberRecord, storeMembership, type MemberTokens } from './membership'
import { removeMember } from './signOut'
import { useAppStore } from '../store/appStore'

/** What Google or Facebook tells about the member. */
export interface SocialTraces {
  email: string
  picture: string
}

/**
 * Makes the answer of a sign-in the state of the app, whichever way the person came. From here on the member is signed
 * in; what can't be loaded now comes with the next start.
 */
export async function completeSignIn(tokens: MemberTokens, traces?: SocialTraces, receivedAt?: number) {
  const store = useAppStore()
  const record = memberRecord(tokens, { loginType: 3, version: store.version, receivedAt })
  // Nothing of a former member may reach this one, and the visitor's profile isn't theirs.
  if ($checkMembership()) removeMember()
  localStorage.removeItem('profileInfo')
  if (traces?.email) $setLocalStorage('accountMail', traces.email)
  if (traces?.picture) storeText('profile_pic', traces.picture)
  storeMembership(record)
  await Promise.allSettled([accountPersonalInfo(), profileGetProfileInfo()])
  store.setLoginStatus()
  // The storage was full, or the back end has ended the session at once.
  if (!store.loginStatus) throw new Error('The sign-in was not kept')
}
