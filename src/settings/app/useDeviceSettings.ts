/*
 * Backs the settings page for push permission, screenshots and the cache. The push switch shows a
 * value in the store that is read from the system, so a tap only flips it for the moment and leads
 * to the system settings. The screenshot choice is kept in local storage and applied at once, and
 * clearing the cache asks first.
 */
import { ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $sleep } from '@/base/data'
import { $getLocalStorage, $setLocalStorage } from '@/base/storage'
import { clearLocalCache } from '@/backend/cache/fileCache'
import { useAppStore } from '@/backend/store/appStore'
import { openAppSettings } from '@/device/otherApps/appSettings'
import { succeeded } from '@/device/platform'
import { hasPushPermission } from '@/device/push/push'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { $applyScreenshotConfig } from '@/shell/startup/screenshots'
import { t } from './texts'

const screenshotKey = 'isScreenshotEnabled'
const switchAnimationTime = 300

/** The settings that belong to this phone. They work offline and for visitors. */
export function useDeviceSettings() {
  const store = useAppStore()
  const { isInFront } = usePageEvents()
  // Stored as text: only "true" turns it on, so a phone without a stored choice starts with it
  // off.
  const isScreenshotEnabled = ref($getLocalStorage(screenshotKey) === 'true')
  let isOpeningSettings = false

  const readPushPermission = async () => (store.PushNotificationOpen = await hasPushPermission())
  void readPushPermission()

  /** Only the system settings can change the permission. The app reads it again when it resumes. */
  async function goSetting() {
    // A second tap during the wait would flip the switch back and open the settings twice.
    if (isOpeningSettings) return
    isOpeningSettings = true
    void $firebaseLogEvent('設定', store.PushNotificationOpen ? '推播通知_off' : '推播通知_on')
    // Flipped before the permission has changed, so that the switch can finish its 300 ms movement
    // before the settings cover the page.
    store.PushNotificationOpen = !store.PushNotificationOpen
    await $sleep(switchAnimationTime)
    // The user may have left the page during the wait; then the settings aren't opened.
    const isOpened = isInFront.value && (await openAppSettings()).outcome === 'opened'
    // Nothing was changed, so reading the real permission undoes the flip.
    if (!isOpened) await readPushPermission()
    isOpeningSettings = false
  }

  function toggleScreenshotPermission(isAllowed: boolean) {
    isScreenshotEnabled.value = isAllowed
    $setLocalStorage(screenshotKey, String(isAllowed))
    void succeeded($applyScreenshotConfig())
    void $firebaseLogEvent('設定', isAllowed ? '允許螢幕截圖_on' : '允許螢幕截圖_off')
    if (isAllowed) $alert(t('Settings.ScreenshotPermissionSuccessContent'))
  }

  async function clearCache() {
    void $firebaseLogEvent('RD_Track_清除快取', '按鈕點擊')
    if (await $confirm({ confirmText: t('Settings.ConfirmClearCache'), confirmButton: t('Settings.Clear') })) {
      void $firebaseLogEvent('RD_Track_清除快取', '確認清除')
      await succeeded(clearLocalCache())
      $alert(t('Settings.ClearCacheSuccess'))
    }
  }

  return { goSetting, isScreenshotEnabled, toggleScreenshotPermission, clearCache }
}
