import { plusPaySdk } from '@/device/vendors/plusPay'
import { removeBuilderEnv, removeResidenceBuilder } from '../community/builderTheme'
import { storeMembership } from './membership'
import { useAdvertisingStore } from '../store/advertising'
import { useAppStore } from '../store/appStore'
import { useOrderFoodStore } from '../store/orderFood'
import { usePlusPayStore } from '../store/plusPay'
import { useServiceCheckoutStore } from '../store/serviceCheckout'
import { clearMemberState } from '../store/state'

const memberKeys = ['deviceName', 'accountMail', 'ChatAuth', 'profileInfo', 'profile_pic']

function clearMember() {
  const store = useAppStore()
  memberKeys.forEach((key) => localStorage.removeItem(key))
  // The in-app browser then signs the web sites out as well.
  localStorage.setItem('oauthWatchStatus', 'logout')
  void store.chatConnection?.stop().catch(() => undefined)
  store.setChatConnection(null)
  store.clearUnreadCount()
  clearMemberState()
  store.setAdSwitchSetting(null)
  useAdvertisingStore().resetAdvertising()
  void plusPaySdk.clearData()
  usePlusPayStore().removePlusPayAccount()
  useServiceCheckoutStore().clearTempUserInput()
  useOrderFoodStore().resetState()
  store.setLoginStatus()
  store.setPersonalInfo()
}

/** The session has ended by itself: no record remains, and the app asks for a new sign-in. */
export function endExpiredSession() {
  localStorage.removeItem('Membership')
  clearMember()
}

/** Nothing of the member stays on this phone, nor what they had open. */
export function removeMember() {
  const store = useAppStore()
  storeMembership({ loginType: 0 })
  const windows = store.browserInstances
  store.clearAllBrowserInstances()
  windows.forEach((browser) => browser.close())
  clearMember()
}

/** The sign-out on this phone. Calls to back ends are made by whoever asks for it; the device record stays. */
export function $logout() {
  removeMember()
  removeBuilderEnv()
  removeResidenceBuilder()
}
