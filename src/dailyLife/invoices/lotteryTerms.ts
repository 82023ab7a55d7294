import { listOf } from '@/base/data'
import type { StageInfo } from '@/backend/endpoints/dailyLife'

// Terms are written in Chinese in both languages, as the server sends them and as invoices print them.

/** Two months of the invoice lottery. */
export interface Period {
  /** In the ROC calendar, which is 1911 years behind. */
  year: number
  firstMonth: number
}

export interface PrizeNumber {
  digits: string
  kind: 'special' | 'grand' | 'first' | 'additional'
}

/** A period that has been drawn. */
export interface Term extends Period {
  stage: string
  numbers: PrizeNumber[]
  receiveDate: string
}

export interface Terms {
  last: Term
  latest: Term
}

/** The server's names of the prizes, whatever the app's language. */
const kindsByName = new Map<string, PrizeNumber['kind']>([
  ['特別獎', 'special'],
  ['特獎', 'grand'],
  ['頭獎', 'first'],
])
const kindsByPosition = ['special', 'grand', 'first', 'first', 'first'] as const

/** With a name that we don't know, the position tells the prize. */
function readNumber({ Number, NumberType }: StageInfo['NumberInfo'][number], position: number): PrizeNumber {
  const digits = Number.trim()
  const kind = digits.length === 8 ? (kindsByName.get(NumberType) ?? kindsByPosition[position]) : undefined
  return { digits, kind: kind ?? 'additional' }
}

export const digitsOf = ({ numbers }: Term, wanted: PrizeNumber['kind']) =>
  numbers.filter(({ kind }) => kind === wanted).map(({ digits }) => digits)

/** Throws for an incomplete term: checked against one, a winning invoice would be called a loss. */
export function readTerm({ Stage, NumberInfo, ReceiveDate }: StageInfo): Term {
  const [, year, firstMonth] = /^(\d{3})年(\d\d)-\d\d月$/.exec(Stage.trim()) ?? []
  const numbers = listOf(NumberInfo)
    .map(readNumber)
    .filter(({ digits }) => digits)
  const isComplete = numbers.filter(({ digits }) => /^\d{8}$/.test(digits)).length >= kindsByPosition.length
  if (!year || !isComplete) throw new Error('The winning numbers are incomplete')
  return { year: Number(year), firstMonth: Number(firstMonth), stage: Stage, numbers, receiveDate: ReceiveDate }
}

const padded = (value: number, length = 2) => String(value).padStart(length, '0')
const monthText = (year: number, month: number) => `${padded(year, 3)}年${padded(month)}月`

/** 113年01-02月 */
export const stageText = ({ year, firstMonth }: Period) =>
  `${padded(year, 3)}年${padded(firstMonth)}-${padded(firstMonth + 1)}月`

/** 112年11月~113年02月 */
export const termText = (from: Period, to = from) =>
  `${monthText(from.year, from.firstMonth)}~${monthText(to.year, to.firstMonth + 1)}`

/** 113年01月~02月 */
export const shortHeading = ({ year, firstMonth }: Period) =>
  `${monthText(year, firstMonth)}~${padded(firstMonth + 1)}月`

/** Negative if `one` is earlier, 0 for the same period. */
export const comparePeriods = (one: Period, other: Period) => one.year - other.year || one.firstMonth - other.firstMonth
