import { getCurrentInstance, onBeforeUnmount, onMounted, type ShallowRef } from 'vue'
import { onFocusLost } from '../modals/onFocusLost'

const controls = 'a[href], button, input, select, textarea, [tabindex="0"]'
/** Focusing one of these would open the keyboard. */
const textFields = 'textarea, input:not([type=checkbox], [type=radio])'

let hasStarted = false

/** `focus()` does nothing for an element that is hidden or gone. */
function focusOn(element: HTMLElement) {
  const isFocusable = element.tabIndex >= 0 || element.hasAttribute('tabindex')
  if (!isFocusable) element.tabIndex = -1
  element.focus({ preventScroll: true })
  if (!isFocusable) element.addEventListener('blur', () => element.removeAttribute('tabindex'), { once: true })
  return document.activeElement === element
}

/** What now stands where nodes were removed. Not a control: the key that is still down would press it. */
function neighboursOf({ previousSibling, nextSibling }: MutationRecord) {
  while (nextSibling && !(nextSibling instanceof HTMLElement)) ({ nextSibling } = nextSibling)
  while (previousSibling && !(previousSibling instanceof HTMLElement)) ({ previousSibling } = previousSibling)
  return [nextSibling, previousSibling].flatMap((element) => (element && !element.matches(controls) ? element : []))
}

/**
 * Keeps a page's focus for those who use a keyboard or a screen reader: it returns with the page, and when its control
 * disappears, it goes to what is nearest.
 */
export function usePageFocus(heading: Readonly<ShallowRef<HTMLElement | null>>, hasTabBar: () => boolean) {
  let page: HTMLElement | undefined
  /** The control that had the focus last, and the elements around it. */
  let place: HTMLElement[] = []

  /** Focuses the last control, or what is left around it, or else the title. Some pages draw that by themselves. */
  function restore() {
    const title = heading.value ?? page?.querySelector<HTMLElement>('h1, h2')
    if (!place.some(focusOn) && title) focusOn(title)
  }
  const currentPage = () => (page?.matches('.page-current') ? page : null)
  onFocusLost(currentPage, restore)

  /** When the page has come in: unless the app has just started, or the page or a modal already has the focus. */
  function takeFocus(cameFromPage: boolean) {
    const isStart = !hasStarted && !cameFromPage
    hasStarted = true
    if (isStart || !currentPage()) return
    const focused = document.activeElement
    const focusedPage = focused?.closest('.page')
    /** A page that is being replaced is still the current one. */
    const isLeaving =
      focusedPage && focusedPage !== page && focusedPage.matches(':not(.page-current), :has(~ .page-current)')
    const isHidden = !hasTabBar() && focused?.closest('.toolbar')
    if (!focused || focused === document.body || isLeaving || isHidden) restore()
  }

  const removals = new MutationObserver((changes) => {
    const [control] = place
    if (!control || control.isConnected || document.activeElement !== document.body) return
    const removal = changes.find(({ removedNodes }) => [...removedNodes].some((node) => node.contains(control)))
    if (removal) place.unshift(...neighboursOf(removal))
    restore()
  })

  const instance = getCurrentInstance()
  onMounted(() => {
    page = instance?.proxy?.$el as HTMLElement
    page.addEventListener('focusin', ({ target }) => {
      if (page && !place.length) removals.observe(page, { childList: true, subtree: true })
      place = []
      let each = target instanceof HTMLElement ? target : null
      for (; each && !each.matches('.page, .page-content'); each = each.parentElement)
        if (!each.matches(textFields)) place.push(each)
    })
  })
  onBeforeUnmount(() => removals.disconnect())

  return { takeFocus }
}
