import { logCrashMessage } from '@/base/crashLog'
import { $getLocalStorageControl, $setLocalStorageControl, updateDeviceRecord } from '@/base/deviceRecord'
import { raiseAppEvent } from '@/base/events'
import { crashLog } from '@/device/vendors/crashLog'
import { getDeviceInfo } from '@/device/deviceInfo'
import { withTabLock } from '@/device/storage/tabLock'
import { widget } from '@/device/widget'
import { fetchChatUnread } from '../live/chatUnread'
import { loadCommunityList } from '../community/communityList'
import { validValidDevice } from '../endpoints/devices'
import { notificationBoxRegisterCache } from '../endpoints/notificationBox'
import { refreshNotificationUnreadCount } from '../live/messageUnread'
import { committeeUnread } from '../live/stationUnread'
import { updateLoginDate } from './loginDate'
import { fetchDeviceToken, setDeviceCodeUserProperty } from './tokens'

const ignore = () => undefined

const log = (step: string) => logCrashMessage(`[register debug] (registerDevice) ${step}`)

/** Shows the device code on the home screen widget, where it is scanned to collect parcels. */
export function showDeviceCode(source: string) {
  setDeviceCodeUserProperty(source)
  void widget.showPackageBarcode($getLocalStorageControl('code'))
}

/**
 * Registers the device and stores its code, unless it is registered already. Resolves to false on failure; callers must
 * then keep the data of the old code.
 */
export function registerDevice(registrationId: string) {
  // Tabs share the device record: only the first one registers, and the others then find its code.
  return withTabLock(
    () => `register ${$getLocalStorageControl('code')}`,
    () => registerIfNeeded(registrationId),
  )
}

/** Gives this phone a new device code, which has no households. Resolves to false on failure. */
export function registerAgain(registrationId = $getLocalStorageControl('token')) {
  $setLocalStorageControl('register', 'no')
  return registerDevice(registrationId)
}

async function registerIfNeeded(registrationId: string) {
  if ($getLocalStorageControl('register') === 'yes') {
    showDeviceCode('registerDevice registered')
    return true
  }
  const code = await requestCode(registrationId).catch(ignore)
  raiseAppEvent('registrationEnded')
  if (!code || $getLocalStorageControl('code') !== code) return false
  await fetchDeviceToken().catch(ignore)
  showDeviceCode('registerDevice')
  void crashLog.setUserId(code)
  loadCommunityList({ keepSelectedCommunity: false }).catch(ignore)
  void updateLoginDate({ forced: true })
  openMessageBox().catch(ignore)
  return true
}

async function requestCode(registrationId: string) {
  const { uuid, platform: device, osVersion: version, model } = await getDeviceInfo()
  log('send data')
  const { Data } = await validValidDevice({ uuid, fcmPushSn: registrationId, device, version, model })
  log('ValidDevice result')
  const code = Data?.DeviceSn
  if (!code) return undefined
  const noToken = { AuthorizationToken: '', time: '' } // the old code's would still reach its homes
  updateDeviceRecord({ token: registrationId, register: 'yes', device, code, uuid, fcmToken: 'yes', ...noToken })
  log('setLocalStorageControl')
  return code
}

/** The message box must know the device code before it can return unread counts. */
async function openMessageBox() {
  await notificationBoxRegisterCache()
  committeeUnread().catch(ignore)
  void refreshNotificationUnreadCount()
  void fetchChatUnread()
}
