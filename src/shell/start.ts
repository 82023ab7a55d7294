/*
 * Runs the launch steps synchronously: portrait lock, storage and listeners first, then the
 * store's login, personal and community state.
 */
import { hasDeviceRecord, $setLocalStorageControl } from '@/base/deviceRecord'
import { onAppEvent } from '@/base/events'
import { transformLocastorageToAES256 } from '@/base/storage'
import { useAppStore } from '@/backend/store/appStore'
import { resetSelectedCommunityToDefault } from '@/backend/store/communities'
import { onKeyboard } from '@/device/keyboard'
import { lockPortrait } from '@/device/orientation'
import { $errorAlert } from './dialogs'
import { watchNetwork } from './network'

/** What happens before the first screen is drawn, in this order; nothing here waits for an answer. */
export function startApp() {
  const store = useAppStore()
  void lockPortrait()
  transformLocastorageToAES256()
  onAppEvent('memberTokenRefreshFailed', () => void $errorAlert())
  watchNetwork()
  // The second argument sets the class to match `open` instead of flipping it, so a repeated event
  // changes nothing.
  onKeyboard((open) => document.documentElement.classList.toggle('device-with-keyboard', open))
  // An existing device record keeps its values.
  if (!hasDeviceRecord()) $setLocalStorageControl('time', '')
  store.setLoginStatus()
  store.setPersonalInfo()
  resetSelectedCommunityToDefault()
  store.setComInfo()
}
