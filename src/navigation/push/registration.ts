/*
 * Brings the back end's knowledge of this phone up to date with the push id handed in.
 * `keepRegistered` compares the stored token and uuid with the current ones and registers, renews
 * or merely catches up on leftovers. After that the SIM codes are read and changed device details
 * are uploaded. The local device record links one call to the next: details are stored there only
 * once the upload was accepted, so a failure, which is swallowed, leads to another try at the next
 * call.
 */
import { logCrashMessage } from '@/base/crashLog'
import { $getLocalStorageControl, updateDeviceRecord, type DeviceRecord } from '@/base/deviceRecord'
import { readStored, storeText } from '@/base/storage'
import { registerDevice, showDeviceCode } from '@/backend/session/deviceRegistration'
import { validDeviceInfo } from '@/backend/endpoints/devices'
import { useAppStore } from '@/backend/store/appStore'
import { getDeviceInfo } from '@/device/deviceInfo'
import { getSimInfo, getSimReadPermission } from '@/device/sim'
import { checkMemberUpgraded } from '@/shell/memberUpgrade/memberUpgrade'
import { showSimPermissionPopup } from '@/shell/onboarding/simPermission'
import { checkMemberSync } from './memberSync'
import { moveHouseholds, renewDevice } from './renewal'

/** Registers the device and its push token with the back end. */
export async function registerPhone(registrationId: string) {
  logCrashMessage('[register debug] $device_Push')
  if (!(await keepRegistered(registrationId))) return
  const codes = await readSimCodes()
  await updateDeviceInformation(codes).catch(() => undefined)
}

/** False if another registration is already running. */
async function keepRegistered(registrationId: string) {
  const store = useAppStore()
  const { uuid } = await getDeviceInfo()
  const token = $getLocalStorageControl('token')
  if (!token) {
    if (store.registerDeviceCheck) return false
    logCrashMessage('[register debug] $device_Push registerDevice')
    store.registerDeviceCheck = true
    await registerDevice(registrationId)
    store.registerDeviceCheck = false
    checkMemberSync()
  } else if (token !== registrationId || $getLocalStorageControl('uuid') !== uuid) {
    logCrashMessage('[register debug] $device_Push renewDevice')
    // Not awaited, since a refused id leads to a check that waits for pushes for seconds, and the
    // device details needn't wait for that. The flag keeps a second renewal from starting
    // meanwhile.
    if (store.renewDeviceCheck) void renewDevice(registrationId)
  } else {
    checkMemberSync()
    showDeviceCode('registration')
    // Takes up moves that failed earlier; without former codes it returns at once.
    void moveHouseholds()
  }
  return true
}

const askedKey = 'requestSimReadPermission'

/** Reads the SIM's network codes, asking once for the permission if one is needed. */
async function readSimCodes() {
  const isFirstTime = !localStorage.getItem(askedKey)
  let sim = await getSimInfo().catch(() => null)
  if (sim?.needsPermission && isFirstTime) {
    await showSimPermissionPopup()
    if (await getSimReadPermission()) sim = await getSimInfo().catch(() => null)
  }
  if (isFirstTime) {
    storeText(askedKey, 'true')
    void checkMemberUpgraded() // it was waiting for the permission
  }
  return { mcc: sim?.mcc ?? '', mnc: sim?.mnc ?? '' }
}

/** Uploads the device details that have changed. */
async function updateDeviceInformation({ mcc, mnc }: { mcc: string; mnc: string }) {
  const { model, osVersion } = await getDeviceInfo()
  const { version } = useAppStore()
  const sent = readStored<Partial<DeviceRecord>>('control')
  // A value never stored counts as changed, but one that can't be read now does not: '466' before
  // and '' now sends nothing, '440' does.
  const hasChanged = [
    [version, sent?.Ver],
    [model, sent?.model],
    [osVersion, sent?.modelVersion],
    [mcc, sent?.mcc],
    [mnc, sent?.mnc],
  ].some(([now, before]) => !before || (now && now !== before))
  if (!sent?.code || !hasChanged) return
  const { Data } = await validDeviceInfo({
    Model: model,
    Version: osVersion,
    AppVersion: version,
    MobileCountryCode: mcc,
    MobileNetworkCode: mnc,
  })
  if (!Data) return
  // 'empty' records that a blank code has been sent. Storing '' would make `hasChanged` true every
  // time.
  updateDeviceRecord({ Ver: version, model, modelVersion: osVersion, mcc: mcc || 'empty', mnc: mnc || 'empty' })
}
