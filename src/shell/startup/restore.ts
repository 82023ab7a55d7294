import { hasDeviceRecord, $setLocalStorageControl } from '@/base/deviceRecord'
import { transformLocastorageToAES256 } from '@/base/storage'
import { looksSignedIn } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { resetSelectedCommunityToDefault } from '@/backend/store/communities'

/** The first paint tells members from visitors. Decrypting their records would hold it up, so `restore` does that. */
export function guessSignIn() {
  useAppStore().loginStatus = looksSignedIn()
}

/** Restores everything from storage, also the records of older versions. */
export function restore() {
  const store = useAppStore()
  transformLocastorageToAES256()
  if (!hasDeviceRecord()) $setLocalStorageControl('time', '')
  store.setLoginStatus()
  store.setPersonalInfo()
  resetSelectedCommunityToDefault()
  store.setComInfo()
}
