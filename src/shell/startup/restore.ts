import { hasDeviceRecord, $setLocalStorageControl } from '@/base/deviceRecord'
import { transformLocastorageToAES256 } from '@/base/storage'
import { useAppStore } from '@/backend/store/appStore'
import { resetSelectedCommunityToDefault } from '@/backend/store/communities'

/** Restores the sign-in state and the communities from storage. */
export function restore() {
  const store = useAppStore()
  transformLocastorageToAES256()
  if (!hasDeviceRecord()) $setLocalStorageControl('time', '')
  store.setLoginStatus()
  store.setPersonalInfo()
  resetSelectedCommunityToDefault()
  store.setComInfo()
}
