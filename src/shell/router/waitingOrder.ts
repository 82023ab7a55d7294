import { f7 } from 'framework7-vue'
import { frontView, isOrderAside } from './frontView'

/** The pages of the main view when the order made room. */
let below: readonly string[] = []

/** The order that is being filled in makes room for a page of the main view, and waits as it is. */
export function putOrderAside(history: readonly string[]) {
  if (frontView() !== 'serviceScreen') return
  below = [...history]
  isOrderAside.value = true
  f7.loginScreen.close('#service-screen')
}

export function bringOrderBack() {
  isOrderAside.value = false
  f7.loginScreen.open('#service-screen')
}

/**
 * Whether a step back leads to the order that has made room: it lay above that page, or above the one in front, such as the
 * chat that a push is about, or nothing else is left.
 */
export function isOrderNext(history: readonly string[]) {
  const next = history.slice(0, -1)
  const isStillBelow = history.join() === below.join()
  const isHome = next.length === 1 && below.length > 1
  return isOrderAside.value && (isStillBelow || (!isHome && next.every((page, place) => page === below[place])))
}
