import { storeMembership } from './membership'
import { useAppStore } from './store/appStore'

const memberKeys = ['deviceName', 'accountMail', 'ChatAuth', 'profileInfo', 'PlusPay']

function clearMember() {
  const store = useAppStore()
  memberKeys.forEach((key) => localStorage.removeItem(key))
  // The in-app browser then signs the web sites out as well.
  localStorage.setItem('oauthWatchStatus', 'logout')
  void store.chatConnection?.stop().catch(() => undefined)
  store.setChatConnection(null)
  store.clearUnreadCount()
  store.clearMemberInfo()
  store.setLoginStatus()
  store.setPersonalInfo()
}

/** The session has ended by itself: no record remains, and the app asks for a new sign-in. */
export function forgetMember() {
  localStorage.removeItem('Membership')
  clearMember()
}

/** The sign-out on this phone. Calls to back ends are made by whoever asks for it; the device record stays. */
export function $logout() {
  const store = useAppStore()
  storeMembership({ loginType: 0 })
  store.browserInstances.forEach((browser) => browser.close())
  store.clearAllBrowserInstances()
  clearMember()
}
