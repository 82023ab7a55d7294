import { useAppStore } from '@/backend/store/appStore'
import { Browser } from './browser'
import { authorisedAddress, isAskedByPartner } from './clientSites'

/** Returns to the partner site that asked for the sign-in. Call it after the login screen has closed. */
export async function openBrowserByAuth() {
  const store = useAppStore()
  const request = store.memberAuthRedirect
  store.setMemberAuthRedirect({})
  const address = request.mode && (await authorisedAddress(request))
  if (!address) return
  // A stranger's title could make the partner's page pass for one of ours.
  const title = isAskedByPartner(request.askers, address) ? request.browsertitle : undefined
  await Browser(address, { title })
}
