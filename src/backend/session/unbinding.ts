import { createRetry } from '@/base/retry'
import { $localStorageCheck, storePlain } from '@/base/storage'
import { profileGetProfileInfo } from '../community/communityList'
import { authenticationApiLoginRemoveBind } from '../endpoints/signIn'
import { askHost } from '../http'
import { useAppStore } from '../store/appStore'

const key = 'unbindingDue'
const ignore = () => undefined

/** Whether the host may still take this phone for a former member's, and send the visitor what is private to them. */
export const isUnbindingDue = () => $localStorageCheck(key)

/** A sign-in binds the phone to the new member. */
export const forgetUnbinding = () => localStorage.removeItem(key)

/** Takes the former member off this phone, if the host couldn't be told when a visitor went on. */
export async function unbindFormerMember() {
  const store = useAppStore()
  if (!isUnbindingDue()) return
  // It must not arrive after a sign-in, whose member it would take off the phone.
  if (store.loginStatus || store.loginPageOpen) return retry.later()
  const isSettled = await askHost(authenticationApiLoginRemoveBind({ resends: false, renews: true }), {
    yes: () => true,
    no: () => true,
    unknown: () => false,
  })
  if (!isSettled) return retry.later()
  retry.end()
  forgetUnbinding()
  await profileGetProfileInfo().catch(ignore)
}
const retry = createRetry(unbindFormerMember)

export function unbindLater() {
  storePlain(key, true)
  retry.later()
}
