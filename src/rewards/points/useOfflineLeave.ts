import { t } from '@/i18n/messages'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { goHome, routerOf } from '@/shell/router/views'
import { isNetworkOffline } from '../networkState'

const timeToRead = 1000
const isPointsPage = (path: string) => /^\/myBonus(\/|$)/.test(path)

/** The points pages need the network. When it is lost, they leave together, for the page below all of them. */
export function useOfflineLeave() {
  const page = usePageNavigation()

  function leave() {
    const paths = routerOf('main')
      .history.slice(0, -1)
      .map((address) => address.replace(/[?#].*/, ''))
    const outside = paths.findLast((path) => path !== '/' && !isPointsPage(path))
    if (outside) page.backTo(outside)
    else goHome({ animate: true })
  }

  const leaveForOffline = () => page.toastAndBack(t('General.NetworkError'), timeToRead, leave)

  /** Leaves if the network is lost. For the `onError` of a request. */
  const leaveIfOffline = () => {
    if (isNetworkOffline()) leaveForOffline()
  }

  /** Wraps what a tap does: offline, the page leaves instead. */
  const whenOnline =
    <A extends unknown[]>(work: (...values: A) => unknown) =>
    (...values: A) =>
      isNetworkOffline() ? leaveForOffline() : work(...values)

  return { ...page, leaveForOffline, leaveIfOffline, whenOnline }
}
