import { isRefusal } from '@/backend/http'
import { t } from '@/i18n/messages'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { isJoinedCommunity } from '@/shell/router/guards'

/**
 * For the page of a notice that may have been deleted: `leave` says so and goes back, and `onError` does it when the
 * host refuses the request. `reasonFor` tells why, for the page to show until then. An outage is no deletion: it leaves the
 * page with its retry button. Nor is it one if the member has left the notice's community.
 */
export function useGoneNotice(message: string, communityId?: () => string | undefined) {
  const page = usePageNavigation()
  function reasonFor(error: unknown) {
    if (!isRefusal(error)) return ''
    const id = communityId?.()
    return id && !isJoinedCommunity(id) ? t('General.CommunityNotActivated') : message
  }
  const leave = (reason = message) => page.toastAndBack(reason)
  function onError(error: unknown) {
    const reason = reasonFor(error)
    if (!page.backIfOffline() && reason) leave(reason)
  }
  return { leave, onError, reasonFor }
}
