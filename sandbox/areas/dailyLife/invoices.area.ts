/*
 * Answers the app's request for the winning numbers of the two latest drawn terms, and offers QR
 * texts and short codes that hit or miss them on purpose. Both sides take their dates from
 * termStart(), where offset 0 is the latest drawn term, so they stay in step as the calendar moves
 * on. The numbers in the route and in codes() are paired by hand: change one and the outcome named
 * in `about` may no longer hold.
 */
import type { Area } from '../../area.ts'

const twoDigits = (value: number) => String(value).padStart(2, '0')
/**
 * 2025 becomes 114.
 */
const rocYear = (date: Date) => date.getFullYear() - 1911

/** The first day of the term so many terms after the latest drawn one. Terms are drawn on the 25th of the next month. */
function termStart(offset: number) {
  const today = new Date()
  const month = today.getMonth()
  // Months count from 0, so an even one opens a term. On 10 March (2) the January-February term is
  // not drawn yet, and 2 - 0 - 4 = -2 gives 1 November of the year before; from 25 March 2 - 0 - 2
  // = 0 gives 1 January.
  const isBeforeDraw = month % 2 === 0 && today.getDate() < 25
  return new Date(today.getFullYear(), month - (month % 2) - (isBeforeDraw ? 4 : 2) + 2 * offset, 1)
}

function stageInfo(offset: number, numbers: string[]) {
  const start = termStart(offset)
  const dayText = (months: number, day: number) => {
    // Date carries months past December into the next year: a term from November 2024 gives 6
    // February 2025 for (3, 6), so the year is taken from the result and not from start.
    const date = new Date(start.getFullYear(), start.getMonth() + months, day)
    return `${rocYear(date)}年${twoDigits(date.getMonth() + 1)}月${twoDigits(day)}日`
  }
  // The prize follows from the position: the first five numbers take these types in order, and any
  // further one is an extra sixth prize.
  const types = ['特別獎', '特獎', '頭獎', '頭獎', '頭獎']
  return {
    Stage: `${rocYear(start)}年${twoDigits(start.getMonth() + 1)}-${twoDigits(start.getMonth() + 2)}月`,
    NumberInfo: numbers.map((Number, index) => ({ Number, NumberType: types[index] ?? '增開六獎' })),
    ReceiveDate: `${dayText(3, 6)}至${dayText(6, 5)}`,
  }
}

/** The text of an e-invoice's left QR code. */
function qrText(number: string, offset: number) {
  const start = termStart(offset)
  const date = `${rocYear(start)}${twoDigits(start.getMonth() + 1)}03`
  return `QC${number}${date}4821000000be000000c80000000024681357`
}

export default {
  title: '發票對獎',
  routes: {
    core: [
      {
        method: 'GET',
        path: '/TaiwanReceiptLottery/LastTwoStageNumber',
        answer: () => ({
          NewInfo: stageInfo(0, ['38105472', '71940263', '20583916', '64027358', '95316740']),
          LastInfo: stageInfo(-1, ['50672184', '13859027', '47290631', '82461358', '06938205', '819', '631', '184']),
        }),
      },
    ],
  },
  // 11183916 shares its last five digits with 20583916, and 24680819 ends in the extra 819 of the
  // term before. 358 ends a first prize in both terms, while 184 is an extra number and also the
  // end of 50672184.
  codes: () => [
    { code: qrText('11183916', 0), about: '電子發票 QR code：中四獎' },
    { code: qrText('38105472', 0), about: '電子發票 QR code：中特別獎' },
    { code: qrText('24680819', -1), about: '電子發票 QR code：中增開六獎' },
    { code: qrText('12345678', 0), about: '電子發票 QR code：沒中' },
    { code: qrText('20583916', -2), about: '電子發票 QR code：非當期' },
    { code: qrText('20583916', 1), about: '電子發票 QR code：還沒開獎' },
    { code: '358', about: '發票後 3 碼：兩期都中獎' },
    { code: '184', about: '發票後 3 碼：中增開六獎，也可能中特別獎' },
  ],
  samples: [
    { title: '發票對獎', address: '/zoduzavo/zoduzavoInvoiceV2', as: 'yijun' },
    { title: '開獎號碼', address: '/zoduzavo/zoduzavoInvoiceAward', as: 'visitor' },
    { title: '發票兌獎', address: '/zoduzavo/zoduzavoInvoice', as: 'visitor' },
  ],
} satisfies Area
