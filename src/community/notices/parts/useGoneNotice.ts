import { isRefusal } from '@/backend/http'
import { leaveFormerCommunity } from '@/community/frame/leaveFormerCommunity'
import { usePageNavigation } from '@/shell/page/usePageNavigation'

/**
 * For the page of a notice that may have been deleted: `leave` says so and goes back, and `onError` does it when the
 * host refuses the request. An outage is no deletion: it leaves the page with its retry button. Nor is it one if the
 * member has left the notice's community.
 */
export function useGoneNotice(message: string, communityId?: () => string | undefined) {
  const page = usePageNavigation()
  const leave = () => page.toastAndBack(message)
  function onError(error: unknown) {
    if (page.backIfOffline()) return
    const id = communityId?.()
    if (id && leaveFormerCommunity(page, id)(error)) return
    if (isRefusal(error)) leave()
  }
  return { leave, onError }
}
