import { accountPersonalInfo } from '@/backend/endpoints/account'
import { useAppStore } from '@/backend/store/appStore'
import { onReloadPages } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'

/** For a page that shows the member's profile from the store: another phone may have changed it. */
export function useFreshProfile() {
  const load = () => void (useAppStore().loginStatus && accountPersonalInfo().catch(() => undefined))
  usePageEvents({ pageBeforeIn: load })
  onReloadPages(load)
}
