import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { raiseAppEvent } from '@/base/events'
import { $decrypt, parseRecord, storePlain, storeText } from '@/base/storage'
import { plusPaySdk } from '@/device/vendors/plusPaySdk'
import { memberId, readMembership, removeMembership, storeMembership, type Membership } from './membership'
import { useAdvertisingStore } from '../store/advertising'
import { useAppStore } from '../store/appStore'
import { usePlusPayStore } from '../store/plusPay'
import { clearBelongings, clearMemberState } from '../store/state'

const memberKeys = ['deviceName', 'accountMail', 'ChatAuth', 'profileInfo', 'profile_pic', 'chargeOrder']

/** The device codes whose households have yet to move to the phone's new one. */
export const formerCodesKey = 'formerDeviceCode'

/** These outlive an expired session. Some hold the numbers of member cards. */
const belongings = ['chatOutbox', 'chatDrafts', 'recentUseCards', 'memberCardsTopList']

/** Closes all web pages, also those put aside: the next member would use them in the name of the last user. */
export function closeAllWebPages() {
  const store = useAppStore()
  const windows = store.browserInstances
  store.browserInstances = []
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
  store.chatConnection = null
  store.clearUnreadCount()
  clearMemberState()
  store.setAdSwitchSetting(null)
  useAdvertisingStore().resetAdvertising()
  void plusPaySdk.clearData()
  usePlusPayStore().removePlusPayAccount()
  store.setLoginStatus()
  store.setPersonalInfo()
}

/**
 * The member whose session has expired. What is on this phone stays theirs until somebody else signs in. It outlives the
 * app, and tells nobody else who that was.
 */
interface ExpiredSession {
  member: string
  /** Older Google, Facebook and Apple members can only come back with a phone account, whose id is another. */
  returnsAsAnother: boolean
  wasCharging: boolean
}

const expiredKey = 'expiredSession'
const readExpired = () => parseRecord<ExpiredSession>(localStorage.getItem(expiredKey))
/** Also known after the next sign-in, for what waits for it. */
let expired = readExpired()

function digestOf(record = readMembership()) {
  const id = memberId(record)
  return id === null ? '' : bytesToHex(sha256(utf8ToBytes(`member ${id}`)))
}

const isAnother = (member?: string, record?: Membership) => Boolean(member) && member !== digestOf(record)

/** Whether the member whose session has expired is signed in again. */
export const isExpiredMemberBack = () => Boolean(expired?.member) && expired?.member === digestOf()

/** Whether somebody else, or a visitor, uses the app in place of the member whose session has expired. */
export const isExpiredMemberGone = () => isAnother(expired?.member)

/** Whether the member is back, and a car was charging. */
export const isChargeBack = () => Boolean(expired?.wasCharging) && isExpiredMemberBack()

/** For an expired or revoked session: deletes the sign-in record, so that the app asks for a new sign-in. */
export function endExpiredSession() {
  raiseAppEvent('sessionExpiring')
  expired = {
    member: digestOf(),
    returnsAsAnother: readMembership()?.loginType !== 3,
    wasCharging: localStorage.getItem('chargeCard') !== null,
  }
  storePlain(expiredKey, expired)
  removeMembership()
  clearMember()
}

/**
 * Whether the homes on this phone are those of a member whose session has expired, and somebody else is signing in. A
 * visitor who has gone on instead keeps the homes, also when signing in later.
 */
export function hasHomesOfAnother(next: Membership) {
  const session = readExpired()
  return !readMembership() && !session?.returnsAsAnother && isAnother(session?.member, next)
}

function dropBelongings() {
  belongings.forEach((key) => localStorage.removeItem(key))
  clearBelongings()
}

/** Ends the session on this device, which is then a visitor's. */
export function removeMember() {
  storeMembership({ loginType: 0 })
  clearMember()
}

/** The local part of signing out; the caller notifies the server. The device record and the homes stay. */
export function $logout() {
  removeMember()
  dropBelongings()
  localStorage.removeItem(formerCodesKey)
}

/** For a sign-in: what has outlived an expired session is not another member's. */
export function settleExpiredSession(next: Membership) {
  if (hasHomesOfAnother(next)) localStorage.removeItem(formerCodesKey)
  if (isAnother(readExpired()?.member, next)) dropBelongings()
  localStorage.removeItem(expiredKey)
}

/**
 * Reloads this browser tab when another one signs the member out, or signs somebody in after the session had expired. Tabs
 * share the storage, but not the store. A visitor, who may be ordering, isn't disturbed.
 */
export function followOtherTabs() {
  addEventListener('storage', ({ key, oldValue, storageArea }) => {
    if (key !== 'Membership' || storageArea !== localStorage) return // web pages have a copy in their session storage
    const former = parseRecord<Membership>($decrypt(oldValue ?? '', key))
    if (former?.loginType !== 0 && memberId(former) !== memberId()) location.reload()
  })
}
