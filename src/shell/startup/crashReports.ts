/*
 * Attaches environment, user, community and device to later crash reports, skipping the user or
 * community when none is stored.
 */
import { logCrashMessage } from '@/base/crashLog'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { EnvConfig } from '@/base/env'
import { useAppStore } from '@/backend/store/appStore'
import { crashLog } from '@/device/vendors/crashLog'
import { getDeviceInfo } from '@/device/deviceInfo'

/** Tags crash reports with the device and the default community. */
export async function describePhone() {
  void crashLog.setKey('Environment', EnvConfig.Mode)
  const code = $getLocalStorageControl('code')
  if (code) void crashLog.setUserId(code)
  const { defaultCommunity } = useAppStore()
  if (defaultCommunity) {
    void crashLog.setKey('comId', defaultCommunity.id)
    void crashLog.setKey('comName', defaultCommunity.community)
    logCrashMessage(`(deviceReady) comInfo: ${defaultCommunity.id} - ${defaultCommunity.community}`)
  }
  // The only awaited step comes last, so the other tags are already requested if the app crashes
  // while device info loads.
  void crashLog.setKey('device.uuid', (await getDeviceInfo()).uuid)
}
