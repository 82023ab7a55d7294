import { t, type KeyOf } from '@/i18n/messages'
import { element } from './element'
import { ask, buttonBar } from './modal'
import { ownPlugin } from '../platform'
import { createWheel } from './wheel'
import { clocks, wheelChoices, type DateMode, type Parts } from './wheelChoices'

/** Shows an action sheet. Resolves to the index of the chosen option, or null. */
export const chooseAction = ({ title, options, cancel }: { title: string; options: string[]; cancel?: string }) =>
  ask<number | null>({
    look: 'sheet',
    title,
    dismissed: null,
    draw(answer) {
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
  cancel: string
}

/** Times are timestamps in milliseconds. */
interface DateQuestion {
  mode: DateMode
  clock: keyof typeof clocks
  date: number
  min: number
  max: number
  minuteStep: number
  title: string
  done: string
  cancel: string
}

interface Unit {
  name: KeyOf<typeof t>
  place: 0 | 1 | 2 | 3 | 4
  textOf: (value: number) => string
}

const written = (date: Date, format: Intl.DateTimeFormatOptions) =>
  date.toLocaleDateString(document.documentElement.lang, format)
const twoDigits = (value: number) => String(value).padStart(2, '0')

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

interface PickersPlugin {
  pickFromList(question: ListQuestion): Promise<{ value: string | null }>
  pickDate(question: DateQuestion): Promise<{ date: number | null }>
}

const Pickers = ownPlugin<PickersPlugin>('Pickers', {
  pickFromList: ({ title, items, selected, done, cancel }) =>
    ask<{ value: string | null }>({
      look: 'sheet',
      title,
      dismissed: { value: null },
      draw(answer) {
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
          buttonBar(
            { text: cancel, onTap: () => answer({ value: null }) },
            { text: done, onTap: () => answer({ value }) },
          ),
        ]
      },
    }),

  pickDate: ({ mode, clock, date, min, max, minuteStep, title, done, cancel }) =>
    ask<{ date: number | null }>({
      look: 'sheet',
      title,
      dismissed: { date: null },
      draw(answer) {
        const { toParts, toTime } = clocks[clock]
        const limits: [Parts, Parts] = [toParts(min), toParts(max)]
        let parts = toParts(date)
        const wheels = unitsOf[mode].map((unit) => ({ unit, ...createWheel(t(unit.name), unit.textOf, settle) }))
        const row = element(
          'div',
          { class: 'device-wheels' },
          wheels.map((wheel) => wheel.element),
        )
        let fit = 1

        /** Shrinks very large texts until all wheels are on the screen. */
        function fitTexts() {
          if (row.scrollWidth <= row.clientWidth) return
          fit *= row.clientWidth / row.scrollWidth
          row.style.setProperty('--fit', String(fit))
        }
        function show() {
          const offer = wheelChoices(parts, ...limits, minuteStep)
          parts = offer.parts
          for (const wheel of wheels) wheel.show(offer.choices[wheel.unit.place] ?? [], parts[wheel.unit.place])
          fitTexts()
        }
        function settle() {
          for (const { unit, read } of wheels) parts[unit.place] = read() ?? parts[unit.place]
          show()
        }
        // a wheel can only be scrolled after layout
        requestAnimationFrame(show)

        return [
          row,
          buttonBar(
            { text: cancel, onTap: () => answer({ date: null }) },
            {
              text: done,
              onTap() {
                settle()
                answer({ date: toTime(parts) })
              },
            },
          ),
        ]
      },
    }),
})

export const pickFromList = async (question: Omit<ListQuestion, 'cancel'> & { cancel?: string }) =>
  (await Pickers.pickFromList({ cancel: t('General.Cancel'), ...question })).value

/** The wheels show the community's time. Without limits, they offer the years from 1900 to ten years ahead. */
export async function pickDate(question: {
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
}): Promise<Date | null> {
  const { mode, clock = 'community', minuteStep = 1, done, cancel = t('General.Cancel') } = question
  const { toParts, toTime } = clocks[clock]
  const [thisYear] = toParts(Date.now())
  const step = minuteStep * 60_000
  const { date } = await Pickers.pickDate({
    mode,
    clock,
    date: question.date?.getTime() ?? Date.now(),
    min: Math.ceil((question.min?.getTime() ?? toTime([1900, 1, 1, 0, 0])) / step) * step,
    max: question.max?.getTime() ?? toTime([thisYear + 10, 12, 31, 23, 59]),
    minuteStep,
    title: question.title ?? '',
    done,
    cancel,
  })
  return date === null ? null : new Date(date)
}
