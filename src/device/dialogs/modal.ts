import './modal.css'
import { openDialogs, placeOnTop } from '@/ui/placeOnTop'
import { element } from './element'
import { addBackHandler } from './backStack'

const leaveTime = 300

/** Shows it above everything but the notices, which nothing may cover. */
function show(modal: HTMLDialogElement) {
  modal.showModal()
  openDialogs.delete(modal)
  openDialogs.add(modal)
  document.querySelectorAll<HTMLElement>('.device-notices').forEach(placeOnTop)
}

/** While it may have just come under a finger, see `no-taps`. Notices and toasts lie in it too. */
function ignoresTaps({ children }: HTMLElement) {
  const content = [...children].filter((child) => !child.hasAttribute('popover')).at(-1)
  return !!content && getComputedStyle(content).pointerEvents === 'none'
}

/**
 * Opens a <dialog> as a modal. The back key and Escape call `onBack` instead of closing it, but not while it ignores taps:
 * what is pressed then was meant for something else. Returns a function that closes it and restores the focus; with `keep`,
 * the element stays in the DOM for reuse.
 */
export function openModal(modal: HTMLDialogElement, onBack: () => void): (keep?: boolean) => void {
  const goBack = () => {
    if (!ignoresTaps(modal)) onBack()
  }
  const removeBackHandler = addBackHandler(goBack)
  const listening = new AbortController()
  const { signal } = listening
  const back = (event: Event) => {
    event.preventDefault()
    goBack()
  }
  modal.setAttribute('closedby', 'none')
  modal.removeAttribute('aria-hidden')
  modal.addEventListener('cancel', back, { signal })
  modal.addEventListener('keydown', (event) => event.key === 'Escape' && back(event), { signal })
  // browsers without `closedby` still close it on the second Escape
  modal.addEventListener(
    'close',
    () => {
      if (modal.open) return // told late: it has been shown again meanwhile
      show(modal)
      onBack()
    },
    { signal },
  )
  if (!modal.isConnected) document.body.append(modal)
  show(modal)

  return (keep = false) => {
    if (signal.aborted) return
    listening.abort()
    removeBackHandler()
    modal.close()
    openDialogs.delete(modal)
    modal.setAttribute('aria-hidden', 'true') // it stays visible while it fades out
    modal.querySelectorAll<HTMLElement>('[popover][data-open]').forEach(placeOnTop) // they outlast the modal
    if (!keep) setTimeout(() => modal.remove(), leaveTime)
  }
}

/** Shows a message above everything. Returns a function that removes it. */
export function openMessage(message: HTMLElement): () => void {
  placeOnTop(message)
  message.dataset.open = ''

  return () => {
    delete message.dataset.open
    if ('hidePopover' in message) message.hidePopover()
    setTimeout(() => message.remove(), leaveTime)
  }
}

interface Question<Answer> {
  look: 'dialog' | 'sheet'
  title: string
  message?: string
  /** The result if the user dismisses it. */
  dismissed: Answer
  /** The result if the app closes it, if that differs. */
  left?: Answer
  /** Whatever a push or a link opens below it: an alert has to be read. */
  staysOpen?: boolean
  /** Closes this one only, as the app does. */
  signal?: AbortSignal
  draw: (answer: (value: Answer) => void) => HTMLElement[]
}

let questions = 0

interface Dialog {
  staysOpen: boolean
  leave: () => void
  isShown: () => boolean
  hide: () => void
  show: () => void
}
const dialogs = new Set<Dialog>()

/** Closes every open confirm, prompt and picker as unanswered. Alerts stay, since they have to be read. */
export const leaveQuestions = () => dialogs.forEach(({ staysOpen, leave }) => staysOpen || leave())

/** Leaves those alone that are put aside. */
export const leaveShownQuestions = () =>
  dialogs.forEach(({ staysOpen, isShown, leave }) => staysOpen || !isShown() || leave())

/** Closes the alerts too. */
export const leaveDialogs = () => dialogs.forEach(({ leave }) => leave())

/** Hides the open dialogs without an answer. Returns the function that shows them again. */
export function putDialogsAside() {
  const hidden = [...dialogs].filter(({ isShown }) => isShown())
  hidden.forEach(({ hide }) => hide())
  const showAgain = () => hidden.forEach((dialog) => dialogs.has(dialog) && dialog.show())
  return () => setTimeout(showAgain) // above a web page that comes back at the same time
}

/** Shows a dialog or bottom sheet; resolves when it is answered or dismissed. */
export function ask<Answer>({
  look,
  title,
  message,
  dismissed,
  left = dismissed,
  staysOpen = false,
  signal,
  draw,
}: Question<Answer>): Promise<Answer> {
  return new Promise((resolve) => {
    const answer = (value: Answer) => {
      if (!dialogs.delete(dialog)) return
      if (modal.open) close()
      else modal.remove()
      resolve(value)
    }
    const dismiss = () => answer(dismissed)
    const titleId = `device-title-${++questions}`
    const textId = `${titleId}-text`
    const heading = element('h2', { id: titleId, tabindex: '-1' }, title)
    const modal = element(
      'dialog',
      {
        class: `device-modal device-${look}`,
        tabindex: '-1',
        'aria-labelledby': titleId,
        'aria-describedby': textId,
      },
      [heading, element('p', { id: textId }, message), ...draw(answer)],
    )
    if (look === 'sheet') {
      modal.addEventListener('click', (event) => {
        if (event.target === modal && event.clientY < modal.getBoundingClientRect().top) dismiss()
      })
    }
    let close: ReturnType<typeof openModal>
    function show() {
      close = openModal(modal, dismiss)
      ;(modal.querySelector<HTMLElement>('[autofocus]') ?? (title ? heading : modal)).focus()
    }
    const dialog = {
      staysOpen,
      leave: () => answer(left),
      isShown: () => modal.open,
      hide: () => close(true),
      show,
    }
    dialogs.add(dialog)
    signal?.addEventListener('abort', dialog.leave)
    show()
  })
}

/** A modal's buttons: the safe choice first, the primary one last. */
export const buttonBar = (...buttons: { text: string; onTap: () => void; isDestructive?: boolean }[]) =>
  element(
    'div',
    { class: 'device-buttons' },
    buttons.map(({ text, onTap, isDestructive }) =>
      element('button', { type: 'button', class: isDestructive ? 'destructive' : '' }, text, onTap),
    ),
  )
