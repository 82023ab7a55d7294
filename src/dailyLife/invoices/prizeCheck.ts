import { $fullChar2halfChar } from '@/base/formats'
import { comparePeriods, type Period, type PrizeNumber, type Term, type Terms } from './lotteryTerms'

type Prize = 'Special' | `Prize${'A' | 'B' | 'C' | 'D' | 'E' | 'F' | 'G'}`

export interface Invoice extends Period {
  /** The eight digits of its number. */
  num: string
}

/** Reads the left QR code of an e-invoice: two letters, eight digits, then the ROC year, the month and the day. */
export function readInvoice(text: string): Invoice | undefined {
  const [, num, year, month] = /^[A-Z]{2}(\d{8})(\d{3})(0[1-9]|1[0-2])\d\d/.exec(text) ?? []
  return num ? { num, year: Number(year), firstMonth: Number(month) - ((Number(month) + 1) % 2) } : undefined
}

function sameTrailingDigits(one: string, other: string) {
  let count = 0
  while (count < one.length && one.at(-1 - count) === other.at(-1 - count)) count++
  return count
}

const prizeBySameDigits: Record<number, Prize> = {
  8: 'PrizeB',
  7: 'PrizeC',
  6: 'PrizeD',
  5: 'PrizeE',
  4: 'PrizeF',
  3: 'PrizeG',
}
const wholeNumberPrizes: Partial<Record<PrizeNumber['kind'], Prize>> = { special: 'Special', grand: 'PrizeA' }

export interface ScanResult {
  invoice: Invoice
  outcome: 'otherTerm' | 'lost' | 'won' | 'notDrawn'
  wins: { prize: Prize; sameNum: number }[]
}

export function checkScanAward(invoice: Invoice, { last, latest }: Terms): ScanResult {
  const term = [last, latest].find((drawn) => comparePeriods(invoice, drawn) === 0)
  if (!term) return { invoice, outcome: comparePeriods(invoice, latest) > 0 ? 'notDrawn' : 'otherTerm', wins: [] }
  const wins = term.numbers.flatMap(({ digits, kind }) => {
    const sameNum = sameTrailingDigits(digits, invoice.num)
    const wholeNumberPrize = wholeNumberPrizes[kind]
    const prize = wholeNumberPrize ? sameNum === 8 && wholeNumberPrize : prizeBySameDigits[sameNum]
    return prize ? [{ prize, sameNum }] : []
  })
  return { invoice, outcome: wins.length ? 'won' : 'lost', wins }
}

export interface DigitResult {
  outcome: 'waiting' | 'lost' | 'won' | 'undecided'
  /** The terms with a match, each with only its matching numbers. */
  matches: Term[]
}

/** Checks up to three typed digits against the last three of every winning number. */
export function checkAward(typed: string, terms: Term[]): DigitResult {
  if (!typed || !terms.length) return { outcome: 'waiting', matches: [] }
  const matches = terms
    .map((term) => ({ ...term, numbers: term.numbers.filter(({ digits }) => digits.slice(-3).startsWith(typed)) }))
    .filter(({ numbers }) => numbers.length)
  if (!matches.length) return { outcome: 'lost', matches }
  return typed.length < 3 ? { outcome: 'undecided', matches: [] } : { outcome: 'won', matches }
}

/** A fourth digit starts a new number. Of a pasted invoice number, the last three digits count. */
export function digitsAfterInput(before: string, fieldText: string) {
  const digits = $fullChar2halfChar(fieldText).replace(/\D/g, '')
  const startsAnew = before.length === 3 && digits.length > 3 && digits.startsWith(before)
  return digits.slice(startsAnew ? 3 : 0).slice(-3)
}
