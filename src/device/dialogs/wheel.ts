import { element } from './element'

const settleTime = 100

/** Where a key leads from the chosen row. */
const steps: Record<string, number> = {
  ArrowUp: -1,
  ArrowDown: 1,
  PageUp: -5,
  PageDown: 5,
  Home: -Infinity,
  End: Infinity,
  ' ': 0,
}

let rows = 0

/**
 * A picker wheel. The middle value is selected by scrolling, tapping or keys. A screen reader also scrolls, to show what
 * it reads: that selects nothing.
 */
export function createWheel(label: string, textOf: (value: number) => string, onSettled: () => void) {
  const column = element('div', { class: 'device-wheel', role: 'listbox', tabindex: '0', 'aria-label': label })
  let values: number[] = []
  let chosen = 0
  let timer: ReturnType<typeof setTimeout>
  /** From the move of a finger or of the mouse wheel until the column rests. */
  let isTurned = false

  const rowHeight = () => column.firstElementChild?.clientHeight || 1
  const middle = () => Math.round(column.scrollTop / rowHeight())
  const read = () => (isTurned ? values[middle()] : undefined) ?? values[chosen]

  function settleSoon() {
    clearTimeout(timer)
    timer = setTimeout(() => {
      if (isTurned) onSettled()
      isTurned = false
    }, settleTime)
  }
  function turn() {
    isTurned = true
    settleSoon()
  }
  function choose(index: number) {
    isTurned = false
    chosen = Math.min(Math.max(index, 0), values.length - 1)
    onSettled()
  }

  for (const input of ['touchmove', 'touchend', 'wheel']) column.addEventListener(input, turn, { passive: true })
  column.addEventListener('scroll', settleSoon)
  column.addEventListener('keydown', (event) => {
    const step = steps[event.key]
    if (step === undefined) return
    event.preventDefault()
    choose(chosen + step)
  })

  return {
    element: column,
    read,

    show(offered: number[], value: number) {
      const isNew = offered.join() !== values.join()
      if (isNew) {
        values = offered
        column.replaceChildren(
          ...values.map((each, index) =>
            element('div', { id: `device-row-${++rows}`, role: 'option' }, textOf(each), () => choose(index)),
          ),
        )
      }
      chosen = values.indexOf(value)
      for (const [index, row] of [...column.children].entries()) row.ariaSelected = String(index === chosen)
      column.setAttribute('aria-activedescendant', column.children[chosen]?.id ?? '')
      if (middle() !== chosen) column.scrollTo({ top: chosen * rowHeight(), behavior: isNew ? 'instant' : 'smooth' })
    },
  }
}
