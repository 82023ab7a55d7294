import { listOf } from '@/base/data'
import { dateWord, shortDate } from '@/base/dates'
import type { StageInfo } from '@/backend/endpoints/dailyLife'
import { language, t } from '@/i18n/messages'

// Chinese names terms in the ROC calendar, as the server and printed invoices do.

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

const westernYear = (year: number) => year + 1911

/** Jan – Feb 2024, or Nov 2023 – Feb 2024 */
function westernText(from: Period, to = from) {
  const month = (number: number) => dateWord(`2000/${number}/1`, { month: 'short' })
  const startYear = from.year === to.year ? '' : ` ${westernYear(from.year)}`
  const due = `${month(to.firstMonth + 1)} ${westernYear(to.year)}`
  return t('General.DateRange', { start: month(from.firstMonth) + startYear, due })
}

const isChinese = () => language.value === 'zhTW'

const padded = (value: number, length = 2) => String(value).padStart(length, '0')
const monthText = (year: number, month: number) => `${padded(year, 3)}年${padded(month)}月`

/** 113年01-02月 */
export const stageText = (term: Period) =>
  isChinese()
    ? `${padded(term.year, 3)}年${padded(term.firstMonth)}-${padded(term.firstMonth + 1)}月`
    : westernText(term)

/** 112年11月~113年02月 */
export const termText = (from: Period, to = from) =>
  isChinese()
    ? `${monthText(from.year, from.firstMonth)}~${monthText(to.year, to.firstMonth + 1)}`
    : westernText(from, to)

/** 113年01月~02月 */
export const shortHeading = (term: Period) =>
  isChinese() ? `${monthText(term.year, term.firstMonth)}~${padded(term.firstMonth + 1)}月` : westernText(term)

/** 113年04月06日至113年07月05日, or 6 Apr 2024 – 5 Jul 2024. Other texts stay as they are. */
export function claimPeriod({ receiveDate }: Term) {
  const [start, due] = Array.from(
    receiveDate.matchAll(/(\d{3})年(\d\d)月(\d\d)日/g),
    ([, year, month, day]) => `${shortDate(`2000/${month}/${day}`)} ${westernYear(Number(year))}`,
  )
  return isChinese() || !start || !due ? receiveDate : t('General.DateRange', { start, due })
}

/** Negative if `one` is earlier, 0 for the same period. */
export const comparePeriods = (one: Period, other: Period) => one.year - other.year || one.firstMonth - other.firstMonth
