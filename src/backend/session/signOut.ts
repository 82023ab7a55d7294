import { plusPaySdk } from '@/device/vendors/plusPay'
import { removeBuilderEnv, removeResidenceBuilder } from '../community/builderTheme'
import { storeMembership } from './membership'
import { useAdvertisingStore } from '../store/advertising'
import { useAppStore } from '../store/appStore'
import { usePlusPayStore } from '../store/plusPay'
import { clearMemberState } from '../store/state'

const memberKeys = ['deviceName', 'accountMail', 'ChatAuth', 'profileInfo', 'profile_pic']

function clearMember() {
  const store = useAppStore()
  memberKeys.forEach((key) => localStorage.removeItem(key))
  // Tells the in-app browser to sign out of the web sites too.
  localStorage.setItem('oauthWatchStatus', 'logout')
  void store.chatConnection?.stop().catch(() => undefined)
  store.setChatConnection(null)
  store.clearUnreadCount()
  clearMemberState()
  store.setAdSwitchSetting(null)
  useAdvertisingStore().resetAdvertising()
  void plusPaySdk.clearData()
  usePlusPayStore().removePlusPayAccount()
  store.setLoginStatus()
  store.setPersonalInfo()
}

/** For an expired or revoked session: deletes the sign-in record, so that the app asks for a new sign-in. */
export function endExpiredSession() {
  localStorage.removeItem('Membership')
  clearMember()
}

/** Deletes the member's data from this device and closes their browser windows. */
export function removeMember() {
  const store = useAppStore()
  storeMembership({ loginType: 0 })
  const windows = store.browserInstances
  store.clearAllBrowserInstances()
  windows.forEach((browser) => browser.close())
  clearMember()
}

/** The local part of signing out; the caller notifies the server. The device record stays. */
export function $logout() {
  removeMember()
  removeBuilderEnv()
  removeResidenceBuilder()
}
