/*
 * Puts questions to the user on a sheet: a list of actions, a radio list or date wheels. Each
 * passes `ask` a `draw` callback, whose `answer` hands over the result, null when cancelled. The
 * date wheels work in a loop: a wheel at rest calls `settle`, which reads the wheels into `parts`,
 * then `show` has `wheelChoices` correct these and refills the wheels. `parts` and `choices`
 * belong to one dialog and are shared by both steps.
 */
import { t, type KeyOf } from '@/i18n/messages'
import { element } from './element'
import { ask, buttonBar } from './modal'
import { createWheel } from './wheel'
import { clocks, wheelChoices, type DateMode, type Parts } from './wheelChoices'

/** Shows an action sheet. Resolves to the index of the chosen option, or null. */
export const chooseAction = ({ title, options, cancel }: { title: string; options: string[]; cancel?: string }) =>
  ask<number | null>({
    look: 'sheet',
    title,
    dismissed: null,
    draw(answer) {
      // The first option answers 0, so callers must test for null and not for a falsy value.
      const actions = options.map((option, index) => element('button', { type: 'button' }, option, () => answer(index)))
      const cancelButton = element('button', { type: 'button' }, cancel ?? t('General.Cancel'), () => answer(null))
      return [element('div', { class: 'device-actions' }, [...actions, cancelButton])]
    },
  })

interface ListQuestion {
  title: string
  items: { value: string; text: string }[]
  selected?: string
  done: string
}

/** Resolves to the chosen value, or null. */
export const pickFromList = ({ title, items, selected, done }: ListQuestion) =>
  ask<string | null>({
    look: 'sheet',
    title,
    dismissed: null,
    draw(answer) {
      // Done without a tap answers with the preselected value, or with null if there is none.
      let value = selected ?? null
      const rows = items.map((item) => {
        const radio = element('input', { type: 'radio', name: 'device-list' })
        radio.checked = item.value === selected
        if (radio.checked) radio.setAttribute('autofocus', '')
        radio.addEventListener('change', () => (value = item.value))
        return element('label', {}, [element('span', {}, item.text), radio])
      })
      return [
        element('div', { class: 'device-list', role: 'radiogroup', 'aria-label': title }, rows),
        buttonBar({ text: t('General.Cancel'), onTap: () => answer(null) }, { text: done, onTap: () => answer(value) }),
      ]
    },
  })

interface Unit {
  name: KeyOf<typeof t>
  /**
   * Index into `Parts` and into the choices of `wheelChoices`, from 0 for the year to 4 for the
   * minute.
   */
  place: 0 | 1 | 2 | 3 | 4
  textOf: (value: number) => string
}

const written = (date: Date, format: Intl.DateTimeFormatOptions) =>
  date.toLocaleDateString(document.documentElement.lang, format)
const twoDigits = (value: number) => String(value).padStart(2, '0')

/**
 * Each value is written through a date that has it: January 2000 has 31 days, so no day runs over
 * into another month.
 */
const dateUnits: Unit[] = [
  { name: 'General.Year', place: 0, textOf: (year) => written(new Date(year, 0), { year: 'numeric' }) },
  { name: 'General.Month', place: 1, textOf: (month) => written(new Date(2000, month - 1), { month: 'short' }) },
  { name: 'General.Day', place: 2, textOf: (day) => written(new Date(2000, 0, day), { day: 'numeric' }) },
]
const timeUnits: Unit[] = [
  { name: 'General.Hour', place: 3, textOf: twoDigits },
  { name: 'General.Minute', place: 4, textOf: twoDigits },
]
const unitsOf = { date: dateUnits, time: timeUnits, datetime: [...dateUnits, ...timeUnits] }

interface DateQuestion {
  mode: DateMode
  /** "phone" for what goes by the phone's clock. */
  clock?: keyof typeof clocks
  date?: Date
  min?: Date
  max?: Date
  minuteStep?: number
  title?: string
  done: string
  cancel?: string
  /** Returns false for a date that can't be taken, after telling why. The picker stays open. */
  accept?: (date: Date) => boolean
}

/** The wheels show the community's time. Without limits, they offer the years from 1900 to ten years ahead. */
export function pickDate({
  mode,
  clock = 'community',
  date = new Date(),
  min,
  max,
  minuteStep = 1,
  title = '',
  done,
  cancel = t('General.Cancel'),
  accept = () => true,
}: DateQuestion) {
  const { toParts, toTime } = clocks[clock]
  const [thisYear] = toParts(Date.now())
  const step = minuteStep * 60_000
  // Rounded up to a whole step: with steps of 15, on a clock whose offset is a multiple of them,
  // 9:50 becomes 10:00. Otherwise hour 9 would be offered, although its last minute, 45, is too
  // early.
  const earliest = Math.ceil((min?.getTime() ?? toTime([1900, 1, 1, 0, 0])) / step) * step
  const latest = max?.getTime() ?? toTime([thisYear + 10, 12, 31, 23, 59])
  return ask<Date | null>({
    look: 'sheet',
    title,
    dismissed: null,
    draw(answer) {
      const limits: [Parts, Parts] = [toParts(earliest), toParts(latest)]
      let choices: number[][] = []
      let parts = toParts(Math.max(earliest, Math.min(date.getTime(), latest)))
      const wheels = unitsOf[mode].map((unit) => ({ unit, ...createWheel(t(unit.name), unit.textOf, settle) }))
      const row = element(
        'div',
        { class: 'device-wheels' },
        wheels.map((wheel) => wheel.element),
      )
      const dayText = element('p', { class: 'device-day' })
      let fit = 1

      /** Shrinks very large texts until all wheels are on the screen. */
      function fitTexts() {
        if (row.scrollWidth <= row.clientWidth) return
        // A row of 400 pixels in a space of 320 gives 0.8. Later factors multiply onto it, so the
        // texts of one dialog never grow again.
        fit *= row.clientWidth / row.scrollWidth
        row.style.setProperty('--fit', String(fit))
      }
      function show() {
        ;({ parts, choices } = wheelChoices(parts, ...limits, minuteStep))
        for (const wheel of wheels) wheel.show(choices[wheel.unit.place] ?? [], parts[wheel.unit.place])
        // `parts` are already in the chosen clock. Building and writing the date both in the
        // phone's zone keeps the day as it is.
        const [year, month, day] = parts
        dayText.textContent = written(new Date(year, month - 1, day), {
          month: 'long',
          day: 'numeric',
          weekday: 'long',
        })
        fitTexts()
      }
      function settle() {
        // The first wheel that differs from `parts` was turned. This must be found before the next
        // line overwrites `parts`; 4 stands for no earlier wheel, so nothing is reset after it.
        const turned = wheels.find(({ unit, read }) => read() !== parts[unit.place])?.unit.place ?? 4
        for (const { unit, read } of wheels) parts[unit.place] = read() ?? parts[unit.place]
        // With a limit of 10 March 2026, turning 24 December 2025 to 2026 is too late. Month and
        // day then become 0, for which `wheelChoices` takes the first on offer: 1 January, not 10
        // March. `choices` still holds what was offered before the turn.
        const isTooLate = toTime(parts) > latest
        // On 31 December, nobody has chosen the only month and day on offer, so the next year opens on its first day.
        for (const place of [1, 2]) if (place > turned && (isTooLate || choices[place]?.length === 1)) parts[place] = 0
        show()
      }
      // a wheel can only be scrolled after layout
      requestAnimationFrame(show)

      return [
        ...(mode === 'time' || latest <= Date.now() ? [] : [dayText]), // nobody needs the weekday of a birthday
        row,
        buttonBar(
          { text: cancel, onTap: () => answer(null) },
          {
            text: done,
            onTap() {
              // A wheel may still be moving. Settling first takes in its middle row and brings
              // `parts` within the limits before they become a time.
              settle()
              const picked = new Date(toTime(parts))
              if (accept(picked)) answer(picked)
            },
          },
        ),
      ]
    },
  })
}
