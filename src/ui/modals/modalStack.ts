import type { Framework7Plugin } from 'framework7/types'

interface Modal {
  el: HTMLElement
  backdropEl?: HTMLElement
  close: (animate: boolean) => void
}

const openModals = (selector: string) => [...document.querySelectorAll<HTMLElement>(`:is(${selector}).modal-in`)]
const zIndexOf = (element: Element) => Number(getComputedStyle(element).zIndex) || 0

const sheetsAndPopups = '.sheet-modal, .popup'
const allModals = `${sheetsAndPopups}, .login-screen`

/** Puts a sheet, popup or screen that is opening above those that are open; framework7 gives each kind a fixed z-index. */
function raise({ el, backdropEl }: Omit<Modal, 'close'>) {
  if (el.dataset.keepsPlace) return
  const below = openModals(allModals).filter((other) => other !== el)
  const top = Math.max(...below.map(zIndexOf))
  el.style.zIndex = below.length ? String(top + 2) : ''
  if (backdropEl) backdropEl.style.zIndex = below.length ? String(top + 1) : ''

  // Each screen covers those before it in the document, whichever opens first.
  const screens = openModals('.login-screen')
  const next = screens.includes(el) && screens[screens.indexOf(el) + 1]
  if (next) raise({ el: next })
}

function onOpen(modal: Modal) {
  raise(modal)
  modal.el.ariaHidden = null // it may have closed above another one
}

/**
 * Hides what a sheet or popup covers from screen readers. `inert` would also keep the keyboard out, but a phone takes a tenth
 * of a second to restyle the page for it.
 */
function hideCovered() {
  const top = topModal()
  for (const layer of document.querySelectorAll('.framework7-root > :not(dialog)'))
    layer.ariaHidden = top && layer !== top ? 'true' : null
}

/** framework7 waits for a transition, but a modal that closes before it was drawn has none, and would stay. */
function finishClosing({ el }: Modal) {
  hideCovered()
  requestAnimationFrame(() => {
    const isClosing = el.classList.contains('modal-out')
    if (isClosing && !el.getAnimations().length) el.dispatchEvent(new Event('transitionend'))
  })
}

/** framework7 moves an open modal out of its page, so unmounting alone would leak it, its backdrop and listeners. */
function remove(modal: Modal) {
  const { el, backdropEl } = modal
  modal.close(false)
  backdropEl?.remove()
  el.remove()
}

export const modalStack = {
  name: 'modalStack',
  on: { modalOpen: onOpen, modalOpened: hideCovered, modalClose: finishClosing, modalBeforeDestroy: remove },
} as unknown as Framework7Plugin // the type demands hooks that are optional

const topOf = (selector: string) =>
  openModals(selector)
    .sort((a, b) => zIndexOf(a) - zIndexOf(b))
    .at(-1)

/** The topmost dialog, else the topmost sheet, popup or screen, else the main view. */
export const topLayer = () =>
  [...document.querySelectorAll('dialog[open]')].at(-1) ?? topOf(allModals) ?? document.querySelector('.view-main')

/** What is open inside a page: a `DropPanel`, or the bubble of a `ToolTip`. Escape closes it. */
export const inPage = '.drop-panel.modal-in, [role=tooltip]:not(.hidden)'

/** Was opened again while it slid out, and opens once it is out. */
export const comesBack = '[data-comes-back]'

/** The topmost sheet or popup, unless a screen covers it; else what is open inside the page. */
export function topModal(page?: Element | null) {
  const top = document.querySelector<HTMLElement>(comesBack) ?? topOf(allModals)
  return top?.matches(sheetsAndPopups) ? top : page?.querySelector<HTMLElement>(inPage)
}

export const isScreenClosing = () => document.querySelector('.login-screen.modal-out') !== null

/** Closes all sheets and popups at once, without asking. */
export function closeSheetsAndPopups() {
  for (const element of openModals(sheetsAndPopups)) (element as { f7Modal?: Modal }).f7Modal?.close(false)
}
