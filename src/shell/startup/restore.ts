import { hasDeviceRecord, $getLocalStorageControl, $setLocalStorageControl } from '@/base/deviceRecord'
import { transformLocastorageToAES256 } from '@/base/storage'
import { looksSignedIn } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { resetSelectedCommunityToDefault, storeCommunityList } from '@/backend/store/communities'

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
  const isNew = !$getLocalStorageControl('code') && localStorage.getItem('comInfo') === null
  if (isNew) storeCommunityList([]) // households belong to a device code
  resetSelectedCommunityToDefault()
  store.setComInfo()
}

let isRestored = false

/**
 * Restores everything at the first call: soon after the first paint, or when the start or the home page's content needs
 * it. Damaged storage must not keep the app from starting.
 */
export function restoreOnce() {
  if (isRestored) return
  isRestored = true
  try {
    restore()
  } catch (error) {
    reportError(error)
  }
}
