import { viewOf } from './frontView'
import { isStillWanted } from './views'

/** In pixels. */
const fingertip = 32

let lastTap = { x: 0, y: 0 }

/**
 * While pages slide, a cover catches taps (see styles.css). The last tap on the page that is coming counts as soon as that
 * page stands.
 */
async function onTap({ target, clientX: x, clientY: y }: MouseEvent) {
  if (!(target instanceof Element) || !target.matches('.view')) {
    lastTap = { x, y }
    return
  }
  if (Math.hypot(x - lastTap.x, y - lastTap.y) < fingertip) return // the second tap of a double tap
  const tapped = document.elementsFromPoint(x, y).find((element) => element.closest('.page:not(.page-current)'))
  if (!(await isStillWanted(viewOf(target))) || !tapped || document.elementFromPoint(x, y) !== tapped) return
  if (tapped instanceof HTMLElement) tapped.focus() // a text field
  tapped.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, clientX: x, clientY: y }))
}

document.addEventListener('click', (event) => void onTap(event), true)
