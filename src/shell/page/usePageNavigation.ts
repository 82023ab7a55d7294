import { onScopeDispose } from 'vue'
import { pagePaths, type PageName } from '@/base/pagePaths'
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { $showToast } from '../dialogs/dialogs'
import { frontView } from '../router/frontView'
import { backIn } from '../router/screens'
import { isAbove, openPageByText, routerOf, type PageArguments } from '../router/views'
import { usePageEvents } from './usePageEvents'

/** Opens and leaves pages in the view that holds this page: the main view or a screen above it. */
export function usePageNavigation() {
  let phase: 'created' | 'arriving' | 'shown' | 'left' = 'created'
  let isReturn = false
  /** A call that came too early, repeated at the next page event. */
  let postponed: (() => void) | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let retry: ReturnType<typeof setTimeout> | undefined

  function enter(next: typeof phase) {
    phase = next
    const call = postponed
    postponed = undefined
    if (next !== 'left') return call?.()
    clearTimeout(retry)
    clearTimeout(timer)
    timer = undefined
  }

  // Before a layout inside the page passes the event on to handlers that navigate.
  usePageEvents(
    {
      pageBeforeIn({ direction }) {
        isReturn = direction === 'backward'
        enter('arriving')
      },
    },
    { capture: true },
  )
  const { isInFront, view } = usePageEvents({
    pageAfterIn: () => enter('shown'),
    pageBeforeOut: () => enter('left'),
  })
  onScopeDispose(() => enter('left'), true)

  /**
   * Navigates as soon as the router allows it, unless the page is left first. The router is locked while a page slides
   * in, and after a step back until it has preloaded the page before.
   */
  function whenSettled(navigate: () => unknown) {
    clearTimeout(retry)
    if (phase === 'left') return
    const again = () => whenSettled(navigate)
    if (phase === 'arriving' || (phase === 'created' && !isInFront.value)) postponed = again
    else if (routerOf(view.value).allowPageChange) navigate()
    else retry = setTimeout(again, 50)
  }

  /** Opens a page in this view. Does nothing once the page is left; to open one in another view, use `openPage`. */
  const open = <Name extends PageName>(name: Name, ...[params, options]: PageArguments<Name>) =>
    whenSettled(() => openPageByText(name, params, { view: view.value, ...options }))

  /** Goes one page back, or closes the screen on its first page. Does nothing if the page is no longer in front. */
  const back = () => whenSettled(() => isInFront.value && backIn(view.value))

  /**
   * Goes back to the nearest page with this path (optional parameters aside), and builds it anew. If the history has no
   * such page, as after a push or link, it takes the place of all pages after the first. `query` is added to its address.
   */
  const backTo = (path: string, query = '') =>
    whenSettled(() => {
      if (!isInFront.value) return
      const router = routerOf(view.value)
      const earlier = router.history.slice(0, -1)
      const place = earlier.findLastIndex((address) => `${address.split('?')[0]}/`.startsWith(`${path}/`))
      let target = query ? path + query : (earlier[place] ?? path)
      // framework7 goes to the first page with the address, and drops the skipped pages only for a known one
      while (earlier.slice(0, place).includes(target)) target += target.includes('?') ? '&' : '?'
      if (place < 0) router.history.splice(1, 0, target)
      else router.history[place] = target
      router.back(target, { force: true, animate: true })
    })

  /** Whether the page below this one is the named page. */
  const cameFrom = (name: PageName) => isAbove(pagePaths[name].replace(/\/:.*/, ''), view.value)

  /**
   * Shows a toast, if there is a message, and goes back after `delay` ms, unless the page is left or covered first.
   * A page with its own way back passes it as `leave`.
   */
  function toastAndBack(message: string | null, delay = 500, leave = back) {
    if (phase === 'created' && !isInFront.value) {
      postponed = () => toastAndBack(message, delay, leave)
      return
    }
    if (phase === 'left' || view.value !== frontView() || timer !== undefined) return
    if (message) $showToast(message)
    timer = setTimeout(() => {
      timer = undefined
      leave()
    }, delay)
  }

  /** For a page that can't load: tells a lost network from a host that fails, and goes back after `delay` ms. */
  const failAndBack = (delay?: number) =>
    toastAndBack(t(useAppStore().onLineType ? 'General.ErrorMessage' : 'General.NetworkError'), delay)

  /**
   * For a page that is opened offline: shows the network toast, goes back after `delay` ms and returns true. Whoever comes
   * back to a page stays there, with what it has loaded or a retry button.
   */
  function backIfOffline(delay?: number) {
    if (isReturn || useAppStore().onLineType) return false
    failAndBack(delay)
    return true
  }

  return { open, back, backTo, cameFrom, whenSettled, toastAndBack, failAndBack, backIfOffline }
}
