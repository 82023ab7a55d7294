import { t } from '@/i18n/messages'
import { element } from './element'
import { openModal } from './modal'

/** Waits with shorter pauses on the screen look like one, or the spinner would blink between them. */
const shortestPause = 50

let close = () => {}
let lastModal: Element | undefined
let beganAt = 0
let endedAt = -Infinity

function open() {
  close()
  lastModal?.remove() // it may be fading out
  const now = performance.now()
  if (now - endedAt > shortestPause) beganAt = now
  const label = t('General.Loading')
  const sign = element('div', { class: 'device-spinner-sign', role: 'status', 'aria-label': label })
  const modal = element('dialog', { class: 'device-spinner', 'aria-label': label }, [sign])
  modal.style.setProperty('--waited', `${now - beganAt}ms`)
  lastModal = modal
  const closeModal = openModal(modal, () => {})
  close = () => {
    closeModal()
    endedAt = Infinity // until the screen is drawn without it
    requestAnimationFrame((now) => (endedAt = now))
    close = () => {}
  }
}

let waits = 0
/** How many of them wait without a spinner, below an alarm. */
let waitsAside = 0

export const isSpinnerShown = () => waits > waitsAside

/** Shows a spinner that blocks all touches until each call is followed by one of `hideSpinner`. */
export function showSpinner() {
  waits++
  open()
}

export function hideSpinner() {
  waits = Math.max(0, waits - 1)
  waitsAside = Math.min(waitsAside, waits)
  if (waits === waitsAside) close()
}

/** Frees the screen, although the work goes on. Returns the function that blocks it again, if the work still does. */
export function putSpinnerAside() {
  waitsAside = waits
  close()
  function showAgain() {
    waitsAside = 0
    if (waits) open()
  }
  return () => setTimeout(showAgain) // not for work that has ended meanwhile
}
