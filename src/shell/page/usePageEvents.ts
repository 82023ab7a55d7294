import { getCurrentInstance, onMounted } from 'vue'

const eventNames = {
  pageBeforeIn: 'page:beforein',
  pageAfterIn: 'page:afterin',
  pageBeforeOut: 'page:beforeout',
  pageAfterOut: 'page:afterout',
}

/** Runs once the component stands in its page, with the page's element. */
export function onPageMounted(handler: (page: Element) => void) {
  const instance = getCurrentInstance()
  onMounted(() => {
    const root: unknown = instance?.subTree.el
    // The element of a component with several roots is an empty text before the first of them.
    const element = root instanceof Text ? root.nextElementSibling : root
    const page = element instanceof Element && element.closest('.page')
    if (page) handler(page)
  })
}

/** Calls the handlers when the page that holds this component comes and goes. Mounted doesn't mean visible. */
export function usePageEvents(handlers: Partial<Record<keyof typeof eventNames, () => unknown>>) {
  onPageMounted((page) => {
    for (const [name, eventName] of Object.entries(eventNames) as [keyof typeof eventNames, string][]) {
      page.addEventListener(eventName, (event) => event.target === page && handlers[name]?.())
    }
  })
}
