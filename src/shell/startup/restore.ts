import { hasDeviceRecord, $setLocalStorageControl } from '@/base/deviceRecord'
import { transformLocastorageToAES256 } from '@/base/storage'
import { useAppStore } from '@/backend/store/appStore'
import { resetSelectedCommunityToDefault } from '@/backend/store/communities'

/** The sign-in state, which the first paint shows. Decrypting all records would hold it up. */
export function restoreMember() {
  const store = useAppStore()
  store.setLoginStatus()
  store.setPersonalInfo()
}

/** Restores everything from storage, also the records of older versions. */
export function restore() {
  const store = useAppStore()
  transformLocastorageToAES256()
  if (!hasDeviceRecord()) $setLocalStorageControl('time', '')
  restoreMember()
  resetSelectedCommunityToDefault()
  store.setComInfo()
}
