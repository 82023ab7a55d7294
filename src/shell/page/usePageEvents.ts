import { computed, getCurrentInstance, onMounted, onScopeDispose, ref, shallowRef } from 'vue'
import { frontView, viewOf } from '../router/frontView'

const eventNames = ['pageBeforeIn', 'pageAfterIn', 'pageBeforeOut', 'pageAfterOut'] as const
type EventName = (typeof eventNames)[number]

export interface PageEvent {
  /** "backward" when the user goes back. A first page, a replaced page and a refreshed page count as "forward". */
  direction: 'forward' | 'backward'
}

/** Calls the handler with the page's element once the component is mounted. */
export function onPageMounted(handler: (page: Element) => void) {
  const instance = getCurrentInstance()
  onMounted(() => {
    const root: unknown = instance?.subTree.el
    // A component with several roots starts with an empty text node; one that renders nothing is a comment.
    const element = root instanceof Text ? root.nextElementSibling : root
    const parent = root instanceof Node ? root.parentElement : null
    const page = (element instanceof Element ? element : parent)?.closest('.page')
    if (page) handler(page)
  })
}

/**
 * Calls the handlers when the page that contains this component is entered and left.
 *
 * `isCurrent` is true from `pageAfterIn` to `pageBeforeOut`, and so is `isInFront`, unless a screen covers the page. A
 * covered page stays mounted, so timers, polling and cameras must follow that flag.
 *
 * Handlers of child components run before their parent's. With `capture`, these run before all others.
 */
export function usePageEvents(
  handlers: Partial<Record<EventName, (event: PageEvent) => unknown>> = {},
  { capture = false } = {},
) {
  const page = shallowRef<Element>()
  const isCurrent = ref(false)
  let isLeft = false
  const removers: (() => void)[] = []

  onMounted(() => (isCurrent.value = true)) // for a component outside any page, such as a dialog
  onPageMounted((element) => {
    page.value = element
    isCurrent.value = element.classList.contains('page-current') // mounted late, in a page that is already shown
    for (const name of eventNames) {
      const eventName = name.replace('page', 'page:').toLowerCase() // such as "page:beforein"
      const listener = (event: Event) => {
        if (event.target !== element) return
        isCurrent.value = name === 'pageAfterIn'
        isLeft = name.endsWith('Out')
        const { detail } = event as CustomEvent<Partial<PageEvent> | null | undefined>
        handlers[name]?.({ direction: detail?.direction ?? 'forward' })
      }
      element.addEventListener(eventName, listener, capture)
      removers.push(() => element.removeEventListener(eventName, listener, capture))
    }
  })
  onScopeDispose(() => {
    isCurrent.value = false
    for (const remove of removers) remove()
  }, true)

  /** The view that holds the page; known once the component is mounted. */
  const view = computed(() => (page.value ? viewOf(page.value) : frontView()))
  const isInFront = computed(() => isCurrent.value && view.value === frontView())
  /** Another page or a screen lies above the page. While it slides in, it is neither covered nor in front. */
  const isCovered = () => isLeft || view.value !== frontView()
  return { isInFront, isCurrent, isCovered, view }
}
