import { placeOnTop } from './placeOnTop'

/** Not in the tab order, and hidden from screen readers. */
const cover = document.createElement('div')
cover.className = 'tap-cover'
cover.ariaHidden = 'true'
cover.dataset.open = '' // outlasts the spinner that it may be placed in
cover.addEventListener('animationend', () => cover.remove())
for (const type of ['mousedown', 'click'])
  cover.addEventListener(type, (event) => {
    event.preventDefault() // a field keeps the focus, and the keyboard stays open
    event.stopPropagation()
  })

let lastTap = { x: 0, y: 0, time: -Infinity }
addEventListener(
  'pointerup',
  ({ clientX, clientY }) => (lastTap = { x: clientX, y: clientY, time: performance.now() }),
  { capture: true },
)

/** In milliseconds. What changes later has changed by itself. */
const longestReaction = 500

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
