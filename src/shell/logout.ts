import { loadCommunityList, profileGetProfileInfo } from '@/backend/community/communityList'
import { authenticationApiLoginRemoveBind, authenticationLogout } from '@/backend/endpoints/signIn'
import { errorCode } from '@/backend/http'
import { $logout } from '@/backend/session/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { fetchDeviceToken } from '@/backend/session/tokens'
import { $disconnectionShowToast, $errorAlert, $loadingHide, $loadingShow } from './dialogs/dialogs'
import { serviceScreenClose } from './router/screens'

const ignore = () => undefined

/** The phone gives its households up with the member; they belong to the device, which then needs a token of its own. */
async function leaveHouseholds() {
  await authenticationLogout().catch(ignore)
  await fetchDeviceToken().catch(ignore)
  await loadCommunityList().catch(ignore)
}

/** A member whom the back end no longer knows can leave all the same. */
const endSession = () =>
  authenticationApiLoginRemoveBind().catch((failure: unknown) => {
    if (errorCode(failure) !== 401000) throw failure
  })

/** Signs the member out, on the server and here. Says itself what went wrong; tells whether it succeeded. */
export async function logout(withHouseholds = false) {
  const store = useAppStore()
  if (!store.onLineType) {
    $disconnectionShowToast()
    return false
  }
  $loadingShow()
  try {
    await (withHouseholds ? leaveHouseholds() : endSession())
    // The server has let the member go: from here on nothing may keep them on the phone.
    $logout()
    if (store.servicePageOpen) serviceScreenClose()
    await profileGetProfileInfo().catch(ignore)
    return true
  } catch {
    void $errorAlert()
    return false
  } finally {
    $loadingHide()
  }
}
