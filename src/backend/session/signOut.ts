import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { raiseAppEvent } from '@/base/events'
import { $decrypt, parseRecord, storePlain, storeText } from '@/base/storage'
import { plusPaySdk } from '@/device/vendors/plusPaySdk'
import { removeBuilderEnv, removeResidenceBuilder } from '../community/builderTheme'
import { memberId, storeMembership, type Membership } from './membership'
import { useAdvertisingStore } from '../store/advertising'
import { useAppStore } from '../store/appStore'
import { usePlusPayStore } from '../store/plusPay'
import { clearMemberState } from '../store/state'

const memberKeys = [
  'deviceName',
  'accountMail',
  'ChatAuth',
  'chatOutbox',
  'chatDrafts',
  'profileInfo',
  'profile_pic',
  'chargeCard',
  'chargeOrder',
]

/** Closes all web pages, also those put aside: the next member would use them in the name of the last user. */
export function closeAllWebPages() {
  const store = useAppStore()
  const windows = store.browserInstances
  store.clearAllBrowserInstances()
  windows.forEach((browser) => browser.close())
}

/** Runs however the session ends. Other modules add their part with `onSignOut`. */
function clearMember() {
  const store = useAppStore()
  closeAllWebPages()
  memberKeys.forEach((key) => localStorage.removeItem(key))
  // Tells the in-app browser to sign out of the web sites too.
  storeText('oauthWatchStatus', 'logout')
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

/** The member whose session has expired. It outlives the app, and tells nobody else who that was. */
interface ExpiredSession {
  member: string
  wasCharging: boolean
}

const expiredKey = 'expiredSession'
let expired = parseRecord<ExpiredSession>(localStorage.getItem(expiredKey))

function memberDigest() {
  const id = memberId()
  return id === null ? '' : bytesToHex(sha256(utf8ToBytes(`member ${id}`)))
}

function rememberMember() {
  expired = { member: memberDigest(), wasCharging: localStorage.getItem('chargeCard') !== null }
  storePlain(expiredKey, expired)
}

/** Whether the member whose session has expired is signed in again. */
export const isExpiredMemberBack = () => Boolean(expired?.member) && expired?.member === memberDigest()

/** Whether somebody else, or a visitor, uses the app in place of the member whose session has expired. */
export const isExpiredMemberGone = () => Boolean(expired?.member) && !isExpiredMemberBack()

/** Whether the member is back, and a car was charging. */
export const isChargeBack = () => Boolean(expired?.wasCharging) && isExpiredMemberBack()

/** For an expired or revoked session: deletes the sign-in record, so that the app asks for a new sign-in. */
export function endExpiredSession() {
  raiseAppEvent('sessionExpiring')
  rememberMember()
  localStorage.removeItem('Membership')
  clearMember()
}

/** Deletes the member's data from this device, which is then a visitor's. */
export function removeMember() {
  storeMembership({ loginType: 0 })
  clearMember()
}

/** The device codes whose households have yet to move to the phone's new one. */
export const formerCodesKey = 'formerDeviceCode'

/** For a sign-in: the households that have yet to move to this phone are not those of another member. */
export function settleExpiredSession() {
  if (isExpiredMemberGone()) localStorage.removeItem(formerCodesKey)
  localStorage.removeItem(expiredKey)
}

/**
 * The local part of signing out; the caller notifies the server. The device record stays. Only a `forced` sign-out, after
 * which the member comes back, keeps the households that have yet to move to this phone.
 */
export function $logout({ forced = false } = {}) {
  if (forced) rememberMember()
  else localStorage.removeItem(formerCodesKey)
  removeMember()
  removeBuilderEnv()
  removeResidenceBuilder()
}

/** Reloads this browser tab when its member signs out in another one. Tabs share the storage, but not the store. */
export function followOtherTabs() {
  addEventListener('storage', ({ key, oldValue }) => {
    if (key !== 'Membership') return
    const formerMember = memberId(parseRecord<Membership>($decrypt(oldValue ?? '', key)))
    if (formerMember && formerMember !== memberId()) location.reload()
  })
}
