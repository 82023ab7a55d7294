import { raiseAppEvent } from '@/base/events'
import { $setLocalStorage, storeText } from '@/base/storage'
import { communityStatus, forgetCommunities, profileGetProfileInfo } from '../community/communityList'
import { accountPersonalInfo } from '../endpoints/account'
import { authenticationLogoutBy } from '../endpoints/signIn'
import { errorCode } from '../http'
import { $checkMembership, memberRecord, storeMembership, type MemberTokens } from './membership'
import { closeAllWebPages, hasHomesOfAnother, removeMember, settleExpiredSession } from './signOut'
import { fetchDeviceToken } from './tokens'
import { forgetUnbinding } from './unbinding'
import { useAppStore } from '../store/appStore'

/** Profile data from Google or Facebook. */
export interface SocialTraces {
  email: string
  picture: string
}

interface SignIn {
  /** Signs in once more. */
  again?: () => Promise<MemberTokens>
  traces?: SocialTraces
  receivedAt?: number
}

/** The host takes all homes off this phone, but ends the session that asks for it, too. */
async function signInWithoutHomes({ AccessToken }: MemberTokens, again: SignIn['again']) {
  await authenticationLogoutBy(AccessToken).catch((failure: unknown) => {
    if (errorCode(failure) !== 401000) throw failure // it had ended: an earlier response was lost
  })
  forgetCommunities()
  raiseAppEvent('homesTakenOff')
  await fetchDeviceToken().catch(() => undefined) // the stored one may still do
  if (!again) throw new Error('The member has to sign in once more')
  return again()
}

/**
 * Stores the tokens of any kind of sign-in and loads the member's data. Data that fails to load doesn't fail the
 * sign-in; it is loaded at the next start.
 */
export async function completeSignIn(first: MemberTokens, { again, traces, receivedAt }: SignIn = {}) {
  if (!first.AccessToken) throw new Error('The response has no tokens')
  const store = useAppStore()
  const tokens =
    hasHomesOfAnother(first) && communityStatus.value !== 'none' ? await signInWithoutHomes(first, again) : first
  const record = memberRecord(tokens, { loginType: 3, version: store.version, receivedAt })
  // Clear the previous member's data. A visitor keeps an order that is being filled in.
  if ($checkMembership()) removeMember()
  else closeAllWebPages()
  if (traces?.email) $setLocalStorage('accountMail', traces.email)
  if (traces?.picture) storeText('profile_pic', traces.picture)
  settleExpiredSession(record)
  storeMembership(record)
  forgetUnbinding()
  await Promise.allSettled([accountPersonalInfo(), profileGetProfileInfo()])
  store.setLoginStatus()
  if (!store.loginStatus) throw new Error('The host ended the session immediately')
}
