/*
 * Checks the invoice lottery from the server's stage records to the outcome shown for a scan or
 * for typed digits. Two terms built by readTerm, one for the end of ROC year 112 and one for the
 * start of 113, serve as shared data for the text, scan and digit tests. Their numbers are chosen
 * so that endings overlap within and across the terms.
 */
import { afterEach, expect, it } from 'vitest'
import { switchLanguage } from '@/i18n/messages'
import { checkAward, checkScanAward, digitsAfterInput, readInvoice } from './prizeCheck'
import { claimPeriod, readTerm, shortHeading, stageText, termText } from './lotteryTerms'

/**
 * Names go by position; a sixth or later number gets the name of an additional prize.
 */
const types = ['特別獎', '特獎', '頭獎', '頭獎', '頭獎']
const stageInfo = (Stage: string, numbers: string) => ({
  Stage,
  ReceiveDate: '113年04月06日至113年07月05日',
  NumberInfo: numbers.split(' ').map((Number, index) => ({ Number, NumberType: types[index] ?? '增開六獎' })),
})
/**
 * 678 is both an additional number and the ending of 12345678, so one invoice can win twice. 007
 * and 00000805 below need their leading zeros, which is why numbers stay strings.
 */
const last = readTerm(stageInfo('112年11-12月', '11111901 22222902 12345678 44444904 55555905 678 007'))
const latest = readTerm(stageInfo('113年01-02月', '66666801 77777802 88888803 99999678 00000805'))

// The language is shared module state, so a test that switches to English must not leave it to the
// next one.
afterEach(() => switchLanguage('zhTW'))

it('writes the texts of terms, and in English without the ROC calendar', async () => {
  // A function, because the texts have to be built again after the language switch.
  const texts = () => [termText(latest), termText(last, latest), shortHeading(latest), stageText(last)]
  expect([...texts(), claimPeriod(latest)]).toEqual([
    '113年01月~113年02月',
    '112年11月~113年02月',
    '113年01月~02月',
    '112年11-12月',
    '113年04月06日至113年07月05日',
  ])
  await switchLanguage('en')
  expect([...texts(), claimPeriod(latest), claimPeriod({ ...latest, receiveDate: '113年4月起' })]).toEqual([
    'Jan – Feb 2024',
    'Nov 2023 – Feb 2024',
    'Jan – Feb 2024',
    'Nov – Dec 2023',
    '6\u00a0Apr 2024 – 5\u00a0Jul 2024',
    '113年4月起',
  ])
})

// In turn: two numbers instead of five; four, as the trailing space yields an empty fifth that is
// dropped; and enough numbers, but a stage not written as a ROC period.
it.each([
  ['113年01-02月', '66666801 77777802'],
  ['113年01-02月', '66666801 77777802 88888803 99999678 '],
  ['2024-01', '66666801 77777802 88888803 99999678 00000805'],
])('rejects the incomplete term %s %s', (stage, numbers) => {
  expect(() => readTerm(stageInfo(stage, numbers))).toThrow('incomplete')
})

it('tells the prizes by their position when the server names them in other words', () => {
  // The trailing space adds an empty seventh entry, which must vanish. 123 is additional because
  // it lacks eight digits, whatever its position.
  const sent = stageInfo('113年01-02月', '66666801 77777802 88888803 99999678 00000805 123 ')
  const { numbers } = readTerm({
    ...sent,
    NumberInfo: sent.NumberInfo.map((entry) => ({ ...entry, NumberType: 'Prize' })),
  })
  expect(numbers.map(({ kind }) => kind)).toEqual(['special', 'grand', 'first', 'first', 'first', 'additional'])
})

// In turn: small letters, no date, a letter in the day, month 13, month 00, and a text of another
// form.
it.each(['ab123456781121231', 'AB12345678', 'AB12345678112123x', 'AB123456781121301', 'AB123456781120001', '**:1'])(
  'ignores the scanned text %s',
  (text) => expect(readInvoice(text)).toBeUndefined(),
)

// The special and grand prizes need all eight digits, so 92222902 with seven equal ones loses. For
// a first prize the equal digits count from the end: 44440904 shares 904 with 44444904 and gets
// PrizeG, while 44444004 shares two and loses. Date 1130229 belongs to the term starting in month
// 1, 1130301 comes after the latest term, and 1121031 falls in months 9 and 10, before both.
it.each([
  ['11111901', '1121231', 'won Special/8'],
  ['22222902', '1121101', 'won PrizeA/8'],
  ['92222902', '1121101', 'lost'],
  ['44444904', '1121101', 'won PrizeB/8'],
  ['04444904', '1121101', 'won PrizeC/7'],
  ['00444904', '1121101', 'won PrizeD/6'],
  ['00044904', '1121101', 'won PrizeE/5'],
  ['00004904', '1121101', 'won PrizeF/4'],
  ['44440904', '1121101', 'won PrizeG/3'],
  ['44444004', '1121101', 'lost'],
  ['00000007', '1121101', 'won PrizeG/3'],
  ['00005678', '1121101', 'won PrizeF/4 PrizeG/3'],
  ['00000805', '1130229', 'won PrizeB/8'],
  ['44444904', '1130101', 'lost'],
  ['00000805', '1130301', 'notDrawn'],
  ['44444904', '1121031', 'otherTerm'],
])('checks the invoice %s of %s: %s', (number, date, expected) => {
  // Whatever follows the date is ignored, as the pattern isn't anchored at the end.
  const invoice = readInvoice(`AB${number}${date}4321abcdef`)
  const result = invoice && checkScanAward(invoice, { last, latest })
  expect([result?.outcome, ...(result?.wins ?? []).map(({ prize, sameNum }) => `${prize}/${sameNum}`)].join(' ')).toBe(
    expected,
  )
})

// One or two digits can already lose, but never win: 67 fits 678 and stays undecided with no
// matches. 803 loses because it ends a number of the other term.
it.each([
  ['', [last], 'waiting'],
  ['678', [], 'waiting'],
  ['3', [last, latest], 'lost'],
  ['67', [last], 'undecided'],
  ['901', [last], 'won 11111901'],
  ['678', [last, latest], 'won 12345678 678 99999678'],
  ['803', [last], 'lost'],
])('checks the typed digits "%s"', (digits, terms, expected) => {
  const { outcome, matches } = checkAward(digits, terms)
  expect([outcome, ...matches.flatMap(({ numbers }) => numbers.map((number) => number.digits))].join(' ')).toBe(
    expected,
  )
})

// A fourth digit after 123 starts anew with 4, while deleting or typing a letter doesn't.
// Full-width digits count, and a pasted number leaves its last three.
it.each([
  ['12', '123', '123'],
  ['123', '1234', '4'],
  ['123', '12', '12'],
  ['123', '123x', '123'],
  ['', '５', '5'],
  ['', 'AB-12345678', '678'],
])('goes from "%s" by the input "%s" to "%s"', (before, text, after) => {
  expect(digitsAfterInput(before, text)).toBe(after)
})
