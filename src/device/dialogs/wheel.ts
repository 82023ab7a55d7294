import { element } from './element'

const settleTime = 100
let rows = 0

/** A picker wheel. The middle value is selected by scrolling, tapping or the arrow keys. */
export function createWheel(label: string, textOf: (value: number) => string, onSettled: () => void) {
  const column = element('div', { class: 'device-wheel', role: 'listbox', tabindex: '0', 'aria-label': label })
  let values: number[] = []
  let chosen = 0
  let timer: ReturnType<typeof setTimeout>

  const rowHeight = () => column.firstElementChild?.clientHeight || 1
  const middle = () => Math.round(column.scrollTop / rowHeight())
  const scrollTo = (index: number) => column.scrollTo({ top: index * rowHeight(), behavior: 'smooth' })

  column.addEventListener('scroll', () => {
    clearTimeout(timer)
    timer = setTimeout(onSettled, settleTime)
  })
  column.addEventListener('keydown', (event) => {
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key]
    if (!step) return
    event.preventDefault()
    scrollTo(chosen + step)
  })

  return {
    element: column,

    read: () => values[middle()] ?? values[chosen],

    show(offered: number[], value: number) {
      if (offered.join() !== values.join()) {
        values = offered
        column.replaceChildren(
          ...values.map((each, index) =>
            element('div', { id: `device-row-${++rows}`, role: 'option' }, textOf(each), () => scrollTo(index)),
          ),
        )
      }
      chosen = values.indexOf(value)
      for (const [index, row] of [...column.children].entries()) row.ariaSelected = String(index === chosen)
      column.setAttribute('aria-activedescendant', column.children[chosen]?.id ?? '')
      if (middle() !== chosen) column.scrollTop = chosen * rowHeight()
    },
  }
}
