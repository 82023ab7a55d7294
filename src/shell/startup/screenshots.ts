import { $getLocalStorage, $setLocalStorage } from '@/base/storage'
import { getDeviceInfo } from '@/device/deviceInfo'
import { isNative } from '@/device/platform'
import { allowScreenshots } from '@/device/screenshots'

const key = 'isScreenshotEnabled'

/** Applies the member's screenshot setting. Without one, screenshots are blocked on older OS versions. */
export async function $applyScreenshotConfig() {
  if (!isNative) return
  if (!$getLocalStorage(key)) {
    const { osVersion } = await getDeviceInfo()
    $setLocalStorage(key, String(parseInt(osVersion) >= 14))
  }
  await allowScreenshots($getLocalStorage(key) === 'true')
}
