import { controlOf, isTapRepeated } from '@/ui/ignoreTaps'
import { viewOf } from './frontView'
import { isStillWanted, routerOf } from './views'

/**
 * While pages slide, a cover catches taps (see styles.css). The last one counts as soon as the page stands, if it is known
 * to the user: the page that they return to, or that of a tab. Nobody has seen yet what a new page has at that place.
 */
async function onTap({ isTrusted, target, clientX: x, clientY: y }: MouseEvent) {
  if (!isTrusted || isTapRepeated() || !(target instanceof Element) || !target.matches('.view')) return
  const view = viewOf(target)
  const { currentPageEl: coming, currentRoute } = routerOf(view)
  if (!target.matches('.router-transition-backward') && !currentRoute.route.keepAlive) return
  const tapped = controlOf(document.elementsFromPoint(x, y).find((element) => coming.contains(element)))
  if (!tapped || !(await isStillWanted(view)) || controlOf(document.elementFromPoint(x, y)) !== tapped) return
  tapped.focus() // a text field
  tapped.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, clientX: x, clientY: y }))
}

document.addEventListener('click', (event) => void onTap(event), true)
