import type { ShallowRef } from 'vue'

const stops = 'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, [tabindex="0"]'

/** The tab key stops at one radio of a question, the chosen one. */
function isStop(element: HTMLElement, _: number, all: HTMLElement[]) {
  if (!element.offsetParent || element.tabIndex < 0) return false
  return (
    !element.matches('[type=radio][name]:not(:checked)') ||
    !all.some((other) => other.matches(`:checked[name="${CSS.escape(element.getAttribute('name') ?? '')}"]`))
  )
}

/** A modal takes the focus to its title, keeps it inside, and gives it back to the opener. */
export function useModalFocus(title: Readonly<ShallowRef<HTMLElement | null>>) {
  let opener: Element | null = null

  return {
    take() {
      opener = document.activeElement
      title.value?.focus()
    },
    keep(event: KeyboardEvent) {
      if (!(event.currentTarget instanceof Element)) return
      const inside = [...event.currentTarget.querySelectorAll<HTMLElement>(stops)].filter(isStop)
      const [first, last] = event.shiftKey ? [inside.at(-1), inside[0]] : [inside[0], inside.at(-1)]
      const isBeforeAll = event.shiftKey && document.activeElement?.matches('[tabindex="-1"]')
      if (document.activeElement !== last && !isBeforeAll) return
      event.preventDefault()
      first?.focus()
    },
    giveBack() {
      if (opener instanceof HTMLElement) opener.focus()
    },
  }
}
