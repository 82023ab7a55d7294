import { useAppStore } from '@/backend/store/appStore'
import { Browser } from './browser'
import { authorisedAddress } from './clientSites'

/** Brings a new member back to the partner's site that has asked for them. To be called when the login screen has gone. */
export async function openBrowserByAuth() {
  const store = useAppStore()
  const request = store.memberAuthRedirect
  store.setMemberAuthRedirect({})
  const address = request.mode && (await authorisedAddress(request))
  if (address) await Browser(address, { title: request.browsertitle })
}
