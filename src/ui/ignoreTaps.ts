import { placeOnTop } from './placeOnTop'

/** Not in the tab order, and hidden from screen readers. */
function createCover() {
  const cover = document.createElement('div')
  cover.className = 'tap-cover'
  cover.ariaHidden = 'true'
  cover.addEventListener('animationend', () => cover.remove())
  for (const type of ['mousedown', 'click'])
    cover.addEventListener(type, (event) => {
      event.preventDefault() // a field keeps the focus, and the keyboard stays open
      event.stopPropagation()
    })
  return cover
}

const cover = createCover()
cover.dataset.open = '' // outlasts the spinner that it may be placed in

/** In pixels. */
const fingertip = 32

let lastTap = { x: 0, y: 0, time: -Infinity, isRepeated: false }
addEventListener(
  'pointerup',
  ({ clientX: x, clientY: y }) => {
    const isRepeated = Math.hypot(x - lastTap.x, y - lastTap.y) < fingertip
    lastTap = { x, y, time: performance.now(), isRepeated }
  },
  { capture: true },
)

/** Whether the last tap was where the one before it was. */
export const isTapRepeated = () => lastTap.isRepeated

/** In milliseconds. What changes later has changed by itself. */
const longestReaction = 500

/**
 * For 400 ms, nothing in this positioned element can be tapped, as its content has moved. It can still be scrolled, unlike
 * below a cover in the top layer.
 */
export function ignoreTapsIn(element: Element) {
  const cover = createCover()
  cover.style.top = `${element.scrollTop}px`
  element.append(cover)
}

/**
 * For when something appears, disappears or moves. For 400 ms, what has come under the finger can't be tapped: that is
 * where the last tap was, for the second one of a double tap, or anywhere if the change came by itself. Keyboards and
 * screen readers aren't held up. With `onlyAfterTap`, nothing is ignored if the change came by itself.
 */
export function ignoreTaps({ onlyAfterTap = false } = {}) {
  const isByTap = performance.now() - lastTap.time < longestReaction
  if (onlyAfterTap && !isByTap) return
  cover.style.cssText = isByTap ? `--x: ${lastTap.x}px; --y: ${lastTap.y}px` : ''
  cover.classList.toggle('spot', isByTap)
  placeOnTop(cover)
}
