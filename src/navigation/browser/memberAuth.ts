import { useAppStore } from '@/backend/store/appStore'
import { Browser } from './browser'
import { authorisedAddress } from './clientSites'

/** Returns to the partner site that asked for the sign-in. Call it after the login screen has closed. */
export async function openBrowserByAuth() {
  const store = useAppStore()
  const request = store.memberAuthRedirect
  store.setMemberAuthRedirect({})
  const address = request.mode && (await authorisedAddress(request))
  if (address) await Browser(address, { title: request.browsertitle })
}
