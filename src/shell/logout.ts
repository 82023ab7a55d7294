import { forgetCommunities, loadCommunityList, profileGetProfileInfo } from '@/backend/community/communityList'
import { authenticationApiLoginRemoveBind, authenticationLogout } from '@/backend/endpoints/signIn'
import { errorCode, requireSuccess } from '@/backend/http'
import { registerAgain } from '@/backend/session/deviceRegistration'
import { $checkMembership } from '@/backend/session/membership'
import { $logout } from '@/backend/session/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { fetchDeviceToken } from '@/backend/session/tokens'
import { $disconnectionShowToast, $loadingHide, $loadingShow, showFailedSignOut } from './dialogs/dialogs'

const ignore = () => undefined

/** Resolves once the host has ended the session, and no longer counts the member's households to this phone. */
async function endSession(withHouseholds: boolean) {
  try {
    requireSuccess(await (withHouseholds ? authenticationLogout() : authenticationApiLoginRemoveBind()))
  } catch (failure) {
    const hadEnded = errorCode(failure) === 401000 || !$checkMembership()
    // Without a session, the households can't be taken off the device code, but the phone can be given a new one.
    if (!hadEnded || (withHouseholds && !(await registerAgain()))) throw failure
  }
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
