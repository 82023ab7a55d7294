import { loadCommunityList, profileGetProfileInfo } from '@/backend/community/communityList'
import { authenticationApiLoginRemoveBind, authenticationLogout } from '@/backend/endpoints/signIn'
import { errorCode, requireReadable } from '@/backend/http'
import { $logout } from '@/backend/session/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { fetchDeviceToken } from '@/backend/session/tokens'
import { $disconnectionShowToast, $errorAlert, $loadingHide, $loadingShow } from './dialogs/dialogs'

const ignore = () => undefined

/** Removes the member's households from this device, then renews the device token and reloads the communities. */
async function leaveHouseholds() {
  await authenticationLogout().catch(ignore)
  await fetchDeviceToken().catch(ignore)
  await loadCommunityList().catch(ignore)
}

/** A 401 means that the session has already ended, so the sign-out can go on. */
const endSession = () =>
  authenticationApiLoginRemoveBind().then(requireReadable, (failure: unknown) => {
    if (errorCode(failure) !== 401000) throw failure
  })

/** Signs out on the server and locally. Shows its own error message; resolves to whether it succeeded. */
export async function logout(withHouseholds = false) {
  const store = useAppStore()
  if (!store.onLineType) {
    $disconnectionShowToast()
    return false
  }
  $loadingShow()
  try {
    await (withHouseholds ? leaveHouseholds() : endSession())
    // The server session has ended: from here on, no failure may prevent the local sign-out.
    $logout()
    await profileGetProfileInfo().catch(ignore)
    return true
  } catch {
    void $errorAlert()
    return false
  } finally {
    $loadingHide()
  }
}
