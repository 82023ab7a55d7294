import { placeOnTop } from './placeOnTop'

/** Lies over the whole screen. Not in the tab order, and hidden from screen readers. */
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

/**
 * Swallows taps for 400 ms, so that the second tap of a double tap doesn't land on what has just appeared under the
 * finger. Keyboards and screen readers aren't held up.
 */
export function ignoreTaps() {
  placeOnTop(cover)
}
