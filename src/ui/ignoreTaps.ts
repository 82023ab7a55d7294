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

export const controlOf = (element?: Element | null) =>
  element?.closest<HTMLElement>('a, button, input, label, select, summary, textarea')

/** In pixels. */
const fingertip = 32
/** In milliseconds. What changes later has changed by itself. */
const longestReaction = 500

interface Tap {
  x: number
  y: number
  time: number
  isRepeated: boolean
  control?: HTMLElement | null
}
let lastTap: Tap = { x: 0, y: 0, time: -Infinity, isRepeated: false }

/** Whether the last tap was where the one before it was. */
export const isTapRepeated = () => lastTap.isRepeated

const hasJustTapped = (time = performance.now()) => time - lastTap.time < longestReaction

/** Where the last tap was, something else has come under the finger: a double tap's second one mustn't press that. */
function checkLastPlace(time: number) {
  const { x, y, control } = lastTap
  if (!hasJustTapped(time)) return
  const element = document.elementFromPoint(x, y)
  if (element?.matches('.tap-cover, .view')) return // taps are ignored already, or a page slides in
  if (controlOf(element) !== control) ignoreTaps(true)
  else requestAnimationFrame(checkLastPlace)
}

let start = { x: 0, y: 0 }
addEventListener(
  'pointerdown',
  ({ clientX: x, clientY: y, timeStamp }) => {
    checkLastPlace(timeStamp) // a busy phone may not have drawn a frame since
    lastTap.time = -Infinity // the finger may scroll now, which changes what is there
    start = { x, y }
  },
  { capture: true },
)
addEventListener(
  'pointerup',
  ({ clientX: x, clientY: y, timeStamp }) => {
    const isSwipe = Math.hypot(x - start.x, y - start.y) > fingertip / 2
    const element = document.elementFromPoint(x, y) // the event's target may be a control beside it
    if (isSwipe || !element || element.matches('.tap-cover')) return
    const isRepeated = Math.hypot(x - lastTap.x, y - lastTap.y) < fingertip
    lastTap = { x, y, time: timeStamp, isRepeated, control: controlOf(element) }
    if (!element.matches('.view')) requestAnimationFrame(checkLastPlace) // or a page slides in, whose tap may still count
  },
  { capture: true },
)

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
 * For when something appears, disappears or moves by itself. For 400 ms, what has come under the finger can't be tapped:
 * that is where the last tap was, if it was just before, or else anywhere. Keyboards and screen readers aren't held up.
 */
export function ignoreTaps(isByTap = hasJustTapped()) {
  cover.style.cssText = isByTap ? `--x: ${lastTap.x}px; --y: ${lastTap.y}px` : ''
  cover.classList.toggle('spot', isByTap)
  placeOnTop(cover)
}
