import { $sleep } from '@/base/data'
import { $getLocalStorageControl, updateDeviceRecord } from '@/base/deviceRecord'
import { raiseAppEvent } from '@/base/events'
import { $getLocalStorage, $setLocalStorage } from '@/base/storage'
import { loadAddedCommunities, loadCommunityList } from '@/backend/community/communityList'
import { registerAgain } from '@/backend/session/deviceRegistration'
import { validRegisterDevicePlugin, validSynchronizeTablet } from '@/backend/endpoints/devices'
import { askHost } from '@/backend/http'
import { readMembership } from '@/backend/session/membership'
import { endExpiredSession, formerCodesKey } from '@/backend/session/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { setDeviceCodeUserProperty } from '@/backend/session/tokens'
import { getDeviceInfo } from '@/device/deviceInfo'
import { succeeded } from '@/device/platform'
import { loginScreenOpen } from '@/shell/router/screens'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { awaitTestPush, concludeTest } from './deliveryCheck'
import { checkMemberSync } from './memberSync'

const ignore = () => undefined

/** Sends a push token, and stores it if the back end accepts it. Otherwise it rejects. */
export async function sendPushToken(registrationId: string) {
  const { uuid, osVersion: version, model } = await getDeviceInfo()
  const phone = { uuid, fcmPushSn: registrationId, version, model, old_uuid: $getLocalStorageControl('uuid') }
  await validRegisterDevicePlugin(phone)
  updateDeviceRecord({ token: registrationId, uuid })
}

/** Renews the registration after the push token has changed. */
export async function renewDevice(registrationId: string) {
  const store = useAppStore()
  store.renewDeviceCheck = false
  await askHost(sendPushToken(registrationId), {
    yes() {
      store.renewDeviceCheck = true
      setDeviceCodeUserProperty('renewDevice')
      checkMemberSync()
    },
    no: () => pushCheckAndRenew(registrationId),
    unknown: ignore, // the next start tries again
  })
}

/**
 * The back end rejected the new token. If pushes still arrive, retry at the next start; otherwise register as a new
 * device.
 */
async function pushCheckAndRenew(registrationId: string) {
  const store = useAppStore()
  store.renewDeviceStatus = true
  try {
    const first = await whileWaiting(awaitTestPush(7))
    if (first.ValidToken) return concludeTest(first)
    if (await whileWaiting(registerAfresh(registrationId))) void askToSignIn()
    await $sleep(2000) // a push that is sent at once could miss the new registration
    concludeTest(await awaitTestPush(11).catch(() => first))
  } catch {
    // the check itself failed
  } finally {
    store.renewDeviceStatus = false
  }
}

const formerCodes = () => ($getLocalStorage(formerCodesKey) ?? '').split(',').filter(Boolean)

function storeFormerCodes(codes: string[]) {
  if (codes.length) $setLocalStorage(formerCodesKey, [...new Set(codes)].join(','))
  else localStorage.removeItem(formerCodesKey)
}

/** The stored list is also empty if it couldn't be reloaded after the first activation, so the back end is asked. */
async function mayHaveHouseholds() {
  const store = useAppStore()
  if (store.comInfo?.length) return true
  const isLoaded = await succeeded(loadCommunityList())
  return !isLoaded || Boolean(store.comInfo?.length)
}

/** Registers as a new device and moves the households over. Resolves to whether it got a new code. */
export async function registerAfresh(registrationId: string) {
  if (await mayHaveHouseholds()) storeFormerCodes([...formerCodes(), $getLocalStorageControl('code')])
  else useAppStore().renewDeviceStatus = false // no push will announce restored households
  if (!(await registerAgain(registrationId))) return false
  await moveHouseholds()
  return true
}

/** Moves the households of the previous device codes. Failures are retried at the next start. */
export async function moveHouseholds() {
  const codes = formerCodes().filter((code) => code !== $getLocalStorageControl('code'))
  if (!codes.length) return
  for (const OriginalDeviceCode of codes) {
    if (!formerCodes().includes(OriginalDeviceCode)) return // the member has signed out meanwhile
    await validSynchronizeTablet({ OriginalDeviceCode })
      .then(() => storeFormerCodes(formerCodes().filter((code) => code !== OriginalDeviceCode)))
      .catch(ignore)
  }
  loadAddedCommunities().catch(ignore)
}

let isReplaced = false

/** For a device code that the back end doesn't know. Tried once after each start. */
export async function replaceDeviceCode() {
  if (isReplaced) return
  isReplaced = true
  if (await registerAfresh($getLocalStorageControl('token'))) void askToSignIn()
}

/** The new device code isn't bound to a member. */
export async function askToSignIn() {
  const member = readMembership()
  if (!member?.loginType) return
  const phone = member.loginType === 3 && member.personalInfo?.PhoneAccount
  endExpiredSession()
  raiseAppEvent('sessionExpired')
  if (!phone) return
  await $sleep(0) // the app opens the sign-in without a phone number
  await loginScreenOpen(`/member/memberLogin?phoneNumber=${encodeURIComponent(phone)}`)
}
