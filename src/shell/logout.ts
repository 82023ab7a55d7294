import { forgetCommunities, loadCommunityList, profileGetProfileInfo } from '@/backend/community/communityList'
import { authenticationApiLoginRemoveBind, authenticationLogout } from '@/backend/endpoints/signIn'
import { registerAgain } from '@/backend/session/deviceRegistration'
import { $checkMembership } from '@/backend/session/membership'
import { $logout } from '@/backend/session/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { endSessionBy, fetchDeviceToken } from '@/backend/session/tokens'
import { $disconnectionShowToast, $loadingHide, $loadingShow, showFailedSignOut } from './dialogs/dialogs'

const ignore = () => undefined

/** Resolves once the host has ended the session, and no longer counts the member's households to this phone. */
async function endSession(withHouseholds: boolean) {
  const signOut = withHouseholds ? authenticationLogout : authenticationApiLoginRemoveBind
  const isEnded = await endSessionBy(signOut).catch((failure: unknown) => {
    if ($checkMembership()) throw failure
    return false // it has expired meanwhile
  })
  // Without a session, the households can't be taken off the device code, but the phone can be given a new one.
  if (!isEnded && withHouseholds && !(await registerAgain())) throw new Error('The households are still on this phone')
}

/** Signs out on the server and locally. Shows its own error message; resolves to whether it succeeded. */
export async function logout(withHouseholds = false) {
  const store = useAppStore()
  if (!store.onLineType) {
    $disconnectionShowToast()
    return false
  }
  $loadingShow()
  try {
    await endSession(withHouseholds)
  } catch {
    void showFailedSignOut()
    return false
  } finally {
    $loadingHide()
  }
  // The session has ended: from here on, nothing may prevent the local sign-out or hold it up.
  $logout()
  if (withHouseholds) {
    forgetCommunities()
    const reload = () => loadCommunityList().catch(ignore)
    void fetchDeviceToken().then(reload, reload)
  } else profileGetProfileInfo().catch(ignore)
  return true
}
