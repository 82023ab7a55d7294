import { hasDeviceRecord, $setLocalStorageControl } from '@/base/deviceRecord'
import { transformLocastorageToAES256 } from '@/base/storage'
import { useAppStore } from '@/backend/store/appStore'
import { resetSelectedCommunityToDefault } from '@/backend/store/communities'

/** Brings back what the phone has kept: who is signed in, and where they live. */
export function restore() {
  const store = useAppStore()
  transformLocastorageToAES256()
  if (!hasDeviceRecord()) $setLocalStorageControl('time', '')
  store.setLoginStatus()
  store.setPersonalInfo()
  resetSelectedCommunityToDefault()
  store.setComInfo()
}
