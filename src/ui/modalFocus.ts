import type { ShallowRef } from 'vue'

const stops = 'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, [tabindex="0"]'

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
      const inside = [...event.currentTarget.querySelectorAll<HTMLElement>(stops)].filter((stop) => stop.offsetParent)
      const [first, last] = event.shiftKey ? [inside.at(-1), inside[0]] : [inside[0], inside.at(-1)]
      if (document.activeElement !== last && !(event.shiftKey && document.activeElement === title.value)) return
      event.preventDefault()
      first?.focus()
    },
    giveBack() {
      if (opener instanceof HTMLElement) opener.focus()
    },
  }
}
