import { isRefusal } from '@/backend/http'
import { usePageNavigation } from '@/shell/page/usePageNavigation'

/**
 * For the page of a notice that may have been deleted: `leave` says so and goes back, and `onError` does it when the
 * host refuses the request. An outage is no deletion: it leaves the page with its retry button.
 */
export function useGoneNotice(message: string) {
  const page = usePageNavigation()
  const leave = () => page.toastAndBack(message)
  function onError(error: unknown) {
    if (page.backIfOffline()) return
    if (isRefusal(error) && error.status < 500) leave()
  }
  return { leave, onError }
}
