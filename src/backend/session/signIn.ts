import { $setLocalStorage, storeText } from '@/base/storage'
import { profileGetProfileInfo } from '../community/communityList'
import { accountPersonalInfo } from '../endpoints/account'
import { $checkMembership, memberRecord, storeMembership, type MemberTokens } from './membership'
import { closeAllWebPages, removeMember, settleExpiredSession } from './signOut'
import { forgetUnbinding } from './unbinding'
import { useAppStore } from '../store/appStore'

/** Profile data from Google or Facebook. */
export interface SocialTraces {
  email: string
  picture: string
}

/**
 * Stores the tokens of any kind of sign-in and loads the member's data. Data that fails to load doesn't fail the
 * sign-in; it is loaded at the next start.
 */
export async function completeSignIn(tokens: MemberTokens, traces?: SocialTraces, receivedAt?: number) {
  if (!tokens.AccessToken) throw new Error('The response has no tokens')
  const store = useAppStore()
  const record = memberRecord(tokens, { loginType: 3, version: store.version, receivedAt })
  // Clear the previous member's data, and the visitor's profile too. A visitor keeps an order that is being filled in.
  if ($checkMembership()) removeMember()
  else closeAllWebPages()
  localStorage.removeItem('profileInfo')
  if (traces?.email) $setLocalStorage('accountMail', traces.email)
  if (traces?.picture) storeText('profile_pic', traces.picture)
  storeMembership(record)
  settleExpiredSession()
  forgetUnbinding()
  await Promise.allSettled([accountPersonalInfo(), profileGetProfileInfo()])
  store.setLoginStatus()
  // Storage was full, or the back end ended the session immediately.
  if (!store.loginStatus) throw new Error('The sign-in was not kept')
}
