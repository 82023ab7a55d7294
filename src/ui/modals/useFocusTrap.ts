import { useId, type ShallowRef } from 'vue'
import { onFocusLost } from './onFocusLost'

const stops = 'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, [tabindex="0"]'

/** In a radio group, only the checked radio is a tab stop. */
function isStop(element: HTMLElement, _: number, all: HTMLElement[]) {
  if (!element.offsetParent || element.tabIndex < 0) return false
  return (
    !element.matches('[type=radio][name]:not(:checked)') ||
    !all.some((other) => other.matches(`:checked[name="${CSS.escape(element.getAttribute('name') ?? '')}"]`))
  )
}

/** Wraps the Tab key around inside the modal. */
function keepInside(event: KeyboardEvent) {
  if (!(event.currentTarget instanceof Element)) return
  const inside = [...event.currentTarget.querySelectorAll<HTMLElement>(stops)].filter(isStop)
  const [first, last] = event.shiftKey ? [inside.at(-1), inside[0]] : [inside[0], inside.at(-1)]
  const isBeforeAll = event.shiftKey && document.activeElement?.matches('[tabindex="-1"]')
  if (document.activeElement !== last && !isBeforeAll) return
  event.preventDefault()
  first?.focus()
}

/** Focus trap for sheets and popups: focuses the title, keeps the focus inside, and restores it on closing. */
export function useFocusTrap(title: Readonly<ShallowRef<HTMLElement | null>>, close: () => void) {
  const titleId = useId()
  let opener: Element | null = null
  let modal: HTMLElement | null | undefined
  /** A focused button that disappears would leave the focus outside, where Escape and Tab don't reach the modal. */
  const focusModal = () => modal?.focus({ preventScroll: true })
  const removals = new MutationObserver(() => document.activeElement === document.body && focusModal())
  onFocusLost(() => modal, focusModal)

  return {
    titleId,
    attributes: {
      role: 'dialog',
      tabindex: '-1',
      'aria-modal': 'true',
      'aria-labelledby': titleId,
      onKeydown(event: KeyboardEvent) {
        if (event.key === 'Tab') keepInside(event)
        if (event.key === 'Escape' && !event.isComposing) close()
      },
    },
    takeFocus() {
      modal = title.value?.closest<HTMLElement>('[role=dialog]')
      if (modal) removals.observe(modal, { childList: true, subtree: true })
      const { activeElement } = document
      if (activeElement !== modal && modal?.contains(activeElement)) return // a field was tapped while the modal opened
      opener = activeElement
      title.value?.focus()
    },
    giveFocusBack() {
      removals.disconnect()
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true })
    },
  }
}
