/** In pixels. */
const fingertip = 32
/** In milliseconds. */
const longestPause = 500
/** On a button that orders, pays or closes an alarm's notice: somebody impatient taps again after a second. */
const longestDoubt = 1200
/** Between two steps back, in milliseconds. What is faster is a double tap. */
const shortestStep = 350

function controlOf(element: Element | null) {
  if (element?.closest('.goes-back')) return 'back' // each page has its own, and people go back several pages
  return element?.closest('label')?.control ?? element?.closest('a, button, input, select, summary, textarea')
}

const ignoresTaps = (animation: Animation) =>
  animation instanceof CSSAnimation && animation.animationName === 'no-taps' && animation.playState === 'running'

/** It gets the taps on something that can't be pressed yet: a page or a sheet that slides in, or a faded button. */
const isBehind = (element: Element) =>
  element.matches('.view') || element.getAnimations({ subtree: true }).some(ignoresTaps)

let last = { x: 0, y: 0, time: -Infinity, control: controlOf(null) }

/** The second tap of a double tap mustn't press what the first one has put under the finger, such as a payment. */
function dropSecondTap(event: MouseEvent) {
  const { target, clientX: x, clientY: y, timeStamp: time, detail: count } = event
  if (!count || !(target instanceof Element)) return // by a keyboard or a screen reader
  const control = controlOf(target)
  const pause = time - last.time
  const isNear =
    pause < (target.closest('.final') ? longestDoubt : longestPause) && Math.hypot(x - last.x, y - last.y) < fingertip
  const isSecond = (event as PointerEvent).pointerType === 'mouse' ? count > 1 : isNear
  const isIgnored = isBehind(target)
  const isStepBack = control === 'back' && last.control === 'back'
  const hasChanged = () =>
    control !== last.control && controlOf(document.elementFromPoint(last.x, last.y)) !== last.control
  if (isSecond && (isIgnored || (isStepBack ? pause < shortestStep : hasChanged()))) {
    event.preventDefault()
    event.stopPropagation()
  } else if (!isIgnored) last = { x, y, time, control }
}

addEventListener('click', dropSecondTap, { capture: true })
