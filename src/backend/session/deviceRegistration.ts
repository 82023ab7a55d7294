import { logCrashMessage } from '@/base/crashLog'
import { $getLocalStorageControl, updateDeviceRecord } from '@/base/deviceRecord'
import { crashLog } from '@/device/vendors/crashLog'
import { getDeviceInfo } from '@/device/deviceInfo'
import { widget } from '@/device/widget'
import { fetchChatUnread } from '../live/chatHub'
import { committeeUnread, loadCommunityList } from '../community/communityList'
import { validValidDevice } from '../endpoints/devices'
import { notificationBoxRegisterCache, refreshNotificationUnreadCount } from '../endpoints/notificationBox'
import { updateLoginDate } from './loginDate'
import { fetchDeviceToken, setDeviceCodeUserProperty } from './tokens'

const ignore = () => undefined

const log = (step: string) => logCrashMessage(`[register debug] (registerDevice) ${step}`)

/** Parcels are handed out for the code on the widget. */
export function showDeviceCode(source: string) {
  setDeviceCodeUserProperty(source)
  void widget.showPackageBarcode($getLocalStorageControl('code'))
}

/**
 * Gets a device code, unless the device record says that this phone is registered. After false the record is as it was,
 * and what belongs to the old code must stay there.
 */
export async function registerDevice(registrationId: string) {
  if ($getLocalStorageControl('register') === 'yes') {
    showDeviceCode('registerDevice registered')
    return true
  }
  const code = await requestCode(registrationId).catch(ignore)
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
  const { data } = await validValidDevice({ uuid, fcmPushSn: registrationId, device, version, model })
  log('ValidDevice result')
  const code = data.Status === 1 && data.Data?.DeviceSn
  if (!code) return undefined
  // without its time the token of the old code is worth nothing
  updateDeviceRecord({ token: registrationId, register: 'yes', device, code, uuid, fcmToken: 'yes', time: '' })
  log('setLocalStorageControl')
  return code
}

/** Nothing is unread for a code that the message box doesn't know. */
async function openMessageBox() {
  await notificationBoxRegisterCache()
  committeeUnread().catch(ignore)
  void refreshNotificationUnreadCount()
  void fetchChatUnread()
}
