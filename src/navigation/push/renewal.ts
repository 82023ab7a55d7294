import { $sleep } from '@/base/data'
import { $getLocalStorageControl, $setLocalStorageControl, updateDeviceRecord } from '@/base/deviceRecord'
import { $getLocalStorage, $setLocalStorage } from '@/base/storage'
import { loadCommunityList } from '@/backend/community/communityList'
import { registerDevice } from '@/backend/session/deviceRegistration'
import { validRegisterDevicePlugin, validSynchronizeTablet } from '@/backend/endpoints/devices'
import { requireSuccess } from '@/backend/http'
import { readMembership } from '@/backend/session/membership'
import { $logout } from '@/backend/session/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { setDeviceCodeUserProperty } from '@/backend/session/tokens'
import { getDeviceInfo } from '@/device/deviceInfo'
import { loginScreenOpen } from '@/shell/router/screens'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { awaitTestPush, concludeTest } from './deliveryCheck'
import { checkMemberSync } from './memberSync'

const ignore = () => undefined

/** Tells the back end under which new id it reaches this phone. */
export async function renewDevice(registrationId: string) {
  const store = useAppStore()
  store.setRenewDeviceCheck(false)
  const { uuid, osVersion: version, model } = await getDeviceInfo()
  const phone = { uuid, fcmPushSn: registrationId, version, model, old_uuid: $getLocalStorageControl('uuid') }
  const answer = await validRegisterDevicePlugin(phone).catch(() => null)
  if (answer?.data.Status !== 1) return pushCheckAndRenew(registrationId)
  store.setRenewDeviceCheck(true)
  updateDeviceRecord({ token: registrationId, uuid })
  setDeviceCodeUserProperty('renewDevice')
  checkMemberSync()
}

/**
 * The back end doesn't take the new id. If pushes still come, the next start tries again; if not, the phone registers
 * like a new one.
 */
async function pushCheckAndRenew(registrationId: string) {
  const store = useAppStore()
  store.setRenewDeviceStatus(true)
  try {
    const first = await whileWaiting(awaitTestPush(7))
    if (first.ValidToken) return concludeTest(first)
    if (await whileWaiting(registerAfresh(registrationId))) askToSignIn()
    await $sleep(2000)
    concludeTest(await awaitTestPush(11).catch(() => first))
  } catch {
    // nobody could be asked
  } finally {
    store.setRenewDeviceStatus(false)
  }
}

const formerCodeKey = 'formerDeviceCode'

/** Whether the phone has a new code. Its households come with it. */
async function registerAfresh(registrationId: string) {
  const store = useAppStore()
  if (store.comInfo?.length) $setLocalStorage(formerCodeKey, $getLocalStorageControl('code'))
  else store.setRenewDeviceStatus(false) // no push will tell of households that come back
  $setLocalStorageControl('register', 'no')
  if (!(await registerDevice(registrationId))) return false
  await moveHouseholds()
  return true
}

/** Brings the households that the phone had under its former code. What fails is tried again at the next start. */
export async function moveHouseholds() {
  const OriginalDeviceCode = $getLocalStorage(formerCodeKey)
  if (!OriginalDeviceCode || OriginalDeviceCode === $getLocalStorageControl('code')) return
  await validSynchronizeTablet({ OriginalDeviceCode })
    .then(requireSuccess)
    .then(() => localStorage.removeItem(formerCodeKey))
    .catch(ignore)
  loadCommunityList().catch(ignore)
}

/** The new code knows no member. */
function askToSignIn() {
  const member = readMembership()
  if (!member?.loginType) return
  const phone = member.loginType === 3 && member.personalInfo?.PhoneAccount
  $logout()
  void loginScreenOpen(phone ? `/member/memberLogin?phoneNumber=${encodeURIComponent(phone)}` : undefined)
}
