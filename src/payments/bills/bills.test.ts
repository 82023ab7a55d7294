/*
 * Tests the bill rules through the real host objects, with only the back end's answers faked.
 * `read` builds a record, serves it and lets a host turn it into a Bill, which the cases then pass
 * to the status, marking, payment way, fee and text functions. Further cases cover refused
 * requests, the outcome of wallet transfers and the order of ads. The status tests pass a fixed
 * `now`, so they don't depend on the day they run.
 */
import { describe, expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import type { BillListRow } from '@/backend/endpoints/bills'
import { day, forgetSent, keepPaid, noteSent } from '@/backend/cache/sent'
import { LostWrite } from '@/backend/http'
import { WalletFailure } from '../wallet/plusPay'
import { orderAds } from './adOrder'
import { canMark, hasPayButton, offeredWays, paymentOf, rowStatus, statusOf, sumOf, type Bill } from './bill'
import { bankHost, standardHost, type BillHost } from './billHosts'
import { shareText } from './billTexts'
import { payWays } from './payWays'
import { transferOutcome } from './useBillTransfer'

/**
 * Noon, so that a due time earlier on the same day has passed and one later that day has not.
 */
const now = Date.parse('2026/01/15 12:00:00')
/**
 * The last second of the day before and the last second of the same day.
 */
const [past, future] = ['2026/01/14 23:59:59', '2026/01/15 23:59:59']
/**
 * Nothing is paid yet: BillDiffAmount is paid minus billed. Each test overrides just the fields it
 * is about.
 */
const owed = { BillBulkName: '一月管理費', BillShouldAmount: 3000, BillDiffAmount: -3000, ShowMarkPaid: true }

/**
 * The bank-collection host's record is the whole body, while the standard host's is wrapped by
 * `success`. `fields` is spread last, so it wins over the defaults.
 */
function read(host: BillHost, fields: object = {}) {
  const record = { ...owed, ...fields }
  fakeBackEnd({ '/Resident/Bill/7': () => (host === bankHost ? { body: record } : success(record)) })
  return host.read('7')
}
const hosts = { standard: standardHost, bank: bankHost }
/**
 * Resolves with the error instead of rejecting. A call that succeeds resolves with its own result,
 * so the tests must look at what they get.
 */
const failureOf = (call: Promise<unknown>) => call.catch((error: unknown) => error)

// A due date without a time, or at midnight, lasts to the end of its day: '2026/01/15' isn't
// overdue at noon, but 11:59:59 of that day is. A mark makes an unpaid bill pending only while the
// host shows marks and the due date hasn't passed. A balance of 0 or more is paid, however old the
// date.
it.each([
  [{ DueDate: future }, 'not-overdue'],
  [{ DueDate: future, MarkPaid: true }, 'pending'],
  [{ DueDate: future, MarkPaid: true, ShowMarkPaid: false }, 'not-overdue'],
  [{ DueDate: past, MarkPaid: true }, 'overdue'],
  [{ DueDate: '2026/01/15 11:59:59' }, 'overdue'],
  [{ DueDate: '2026/01/15' }, 'not-overdue'],
  [{ DueDate: '2026/01/15 00:00:00' }, 'not-overdue'],
  [{ DueDate: '2026/01/14' }, 'overdue'],
  [{ DueDate: past, BillDiffAmount: 0 }, 'paid'],
  [{ DueDate: past, BillDiffAmount: 200 }, 'paid'],
])('a bill with %j is %s', async (fields, status) => {
  const bill = await read(standardHost, fields)
  expect(statusOf(bill, now)).toBe(status)
})

it('flags a listed bill from the day after its due date, and names it pending once it is marked', () => {
  const row = { BillDiffAmount: -3000, MarkPaid: true } as BillListRow
  const statuses = ['2026/01/14', '2026/01/15'].map((BillDueDate) => rowStatus({ ...row, BillDueDate }, now))
  expect(statuses).toEqual(['overdue', 'pending'])
  // Without `now`, the due date is compared with 0, so the same row isn't overdue and its mark
  // shows instead.
  expect(rowStatus({ ...row, BillDueDate: '2026/01/14' })).toBe('pending')
  expect(rowStatus({ ...row, BillDueDate: '2026/01/14', BillDiffAmount: 0 }, now)).toBe('paid')
})

it.each([
  [future, 'not-overdue'],
  [past, 'overdue'],
])('due %s, it is pending from a transfer until that is booked or may have failed', async (DueDate, unpaid) => {
  const bill = await read(standardHost, { DueDate })
  // The row's numeric id and the bill's '7' must give the same subject, 'bill 1 7', or the list
  // and the detail page would disagree about the transfer.
  const row = { BillId: 7, BillDiffAmount: -3000, BillDueDate: DueDate } as BillListRow
  const key = noteSent({ subjects: [paymentOf(bill).subject], way: 'transfer', amount: 3000 })
  const statuses = () => [statusOf(bill, now), rowStatus(row, now)]
  expect(statuses()).toEqual([unpaid, unpaid]) // nobody knows yet whether it was paid
  keepPaid(key, true)
  expect(statuses()).toEqual(['pending', 'pending'])
  // With 1000 owed, the balance no longer matches the 3000 that was sent, so the payment stops
  // counting as being booked.
  expect(statusOf({ ...bill, owed: 1000 }, now)).toBe(unpaid)
  // Moves the real clock, by which the sent payment ages, and not `now`. After 13 days the payment
  // still counts; the 2 further days below make 15, and it no longer does.
  vi.useFakeTimers({ now: Date.now() + 13 * day })
  expect(statuses()).toEqual(['pending', 'pending'])
  vi.setSystemTime(Date.now() + 2 * day)
  expect(statuses()).toEqual([unpaid, unpaid])
  vi.useRealTimers()
  // The next case uses the same subject and would otherwise find this note.
  forgetSent(key)
})

it('can be marked only while it is owed and its marking date has not passed', async () => {
  expect(canMark(await read(bankHost, { BillBarcodeDate: future }), now)).toBe(true)
  expect(canMark(await read(bankHost, { BillBarcodeDate: past }), now)).toBe(false)
  // The date would still allow it, but nothing is owed.
  expect(canMark(await read(standardHost, { BarcodeDate: future, BillDiffAmount: 0 }), now)).toBe(false)
})

// The ways come out in the order of `wayKinds`, whatever the order of the ids. The amounts sit on
// both sides of each limit. Id 1 of the standard host belongs to no known kind: it offers nothing,
// yet the pay button stays, because that needs just one id other than the unused one (5 there, 4
// at the bank-collection host). The last case has ids that arrive as text.
it.each([
  ['standard', 40_000, [7, 6, 5, 4, 3, 2, 1], 'card store atm wallet bankApp', true],
  ['standard', 40_001, [3, 4], 'card', true],
  ['standard', 3000, [1], '', true],
  ['standard', 3000, [5], '', false],
  ['standard', 3000, [], '', false],
  ['bank', 10, [1, 2, 3], 'atm', true],
  ['bank', 11, [1, 2, 3, 4, 5, 6], 'card store atm wallet bankApp', true],
  ['bank', 60_000, [2], 'store', true],
  ['bank', 60_001, [2, 3], 'card', true],
  ['bank', 3000, [4], '', false],
  ['bank', 3000, ['1', '4'], 'atm', true],
] as const)('%s host, $%i, ways %j: offers "%s"', async (name, BillShouldAmount, ids, offered, hasButton) => {
  const bill = await read(hosts[name], { BillShouldAmount, ConfigPayWays: ids.map((Id) => ({ Id })) })
  expect(offeredWays(bill, hosts[name]).join(' ')).toBe(offered)
  expect(hasPayButton(bill, hosts[name])).toBe(hasButton)
})

describe('handling fees', () => {
  // Two entries that differ only in their mode, 'Attach' first, so exactly one of the two fees may
  // count.
  const modes = (field: string) => ['Attach', 'Extra'].map((mode) => ({ Amount: 1000, HandlingFee: 15, [field]: mode }))
  // Joined with a space, the fees of the ways come before those of the receipts: '15,0 15,0' means
  // that 'Attach' counted in both lists.
  const fees = (bill: Bill) => [bill.ways, bill.receipts].map((list) => list.map(({ fee }) => fee))

  it('count for "Attach" on the standard host, and are not part of the paid total', async () => {
    const ConfigPayWays = modes('ConfigHandlingFeeModeEnumName')
    const bill = await read(standardHost, {
      ConfigPayWays,
      Receipts: modes('ConfigHandlingFeeModeId'),
      BillDiffAmount: -1000,
    })
    expect(fees(bill).join(' ')).toBe('15,0 15,0')
    // 1000 + 1000 leaves the fee out, and the store amount is the 1000 owed plus 15.
    expect([sumOf(bill.receipts), standardHost.storeAmount(bill, 15)]).toEqual([2000, '1,015'])
  })

  it('count for "Extra" on the bank-collection host, whose barcodes are for the full amount', async () => {
    const list = modes('HandlingFeeMode')
    const bill = await read(bankHost, { ConfigPayWays: list, Receipts: list, BillDiffAmount: -1000 })
    expect(fees(bill).join(' ')).toBe('0,15 0,15')
    // 1000 + (1000 + 15) makes 2015. The store amount is the 3000 billed plus 15, although only
    // 1000 is owed.
    expect([sumOf(bill.receipts), bankHost.storeAmount(bill, 15)]).toEqual([2015, '3015'])
  })
})

// A plain + would string the texts together. As numbers, 2480 + 400 + 120 make 3000, and the
// receipt is 2480 + 15 = 2495.
it('adds amounts that arrive as text', async () => {
  const BillTerms = ['2480', '400', 120].map((Amount) => ({ Name: '管理費', Amount }))
  const Receipts = [{ Amount: '2480', HandlingFee: '15', HandlingFeeMode: 'Extra' }]
  const bill = await read(bankHost, { BillTerms, Receipts, BillShouldAmount: '3000', BillDiffAmount: '-3000' })
  expect([sumOf(bill.items), sumOf(bill.receipts), bankHost.storeAmount(bill, 15)]).toEqual([3000, 2495, '3015'])
})

// `isPayable` is false for a balance that isn't a number, so such a bill would lose its pay button
// without an error. Both hosts must reject it while reading.
it.each([null, undefined, '', 'unknown'])('a balance of %j is a failure, not a paid bill', async (BillDiffAmount) => {
  await expect(read(standardHost, { BillDiffAmount })).rejects.toThrow('no balance')
  await expect(read(bankHost, { BillDiffAmount })).rejects.toThrow('no balance')
})

// HTTP 200 alone doesn't prove that the mark was saved. The bank-collection host saves with an
// empty body, so a web page or an error object in its place must fail.
it.each([
  ['bank', '', true],
  ['bank', '<html>Bad gateway</html>', false],
  ['bank', { ErrorCode: 400027, Messages: ['已作廢'] }, false],
  ['standard', success(null).body, true],
  ['standard', refused(400000).body, false],
] as const)('%s host: HTTP 200 with %j saves the mark: %s', async (name, body, isSaved) => {
  const bill = await read(hosts[name])
  // The bill is read before this fake is set up, so the answer is for the mark alone.
  fakeBackEnd({ '': () => ({ body }) })
  expect((await failureOf(hosts[name].mark(bill, true))) instanceof Error).toBe(!isSaved)
})

// The standard host's 400003 counts with HTTP 400 but not with 200, and its 500000 gives no next
// step. At the bank-collection host, 403000 leads back and 400019 reloads.
it.each([
  ['standard', refused(400003, 400), 'reload'],
  ['standard', refused(500000, 500), undefined],
  ['standard', refused(400003, 200), undefined],
  ['bank', { status: 403, body: { ErrorCode: 403000, Messages: ['a', 'b'] } }, 'back'],
  ['bank', { status: 400, body: { ErrorCode: 400019, Messages: ['a'] } }, 'reload'],
  ['bank', { status: 500, body: { ErrorCode: 500000, Messages: ['a'] } }, undefined],
] as const)('%s host: the card link error %j leads to %s', async (name, answer, next) => {
  const bill = await read(hosts[name])
  fakeBackEnd({ '': () => answer })
  expect(hosts[name].cardRefusal(await failureOf(hosts[name].readCardUrl(bill)))?.next).toBe(next)
})

// The unpaid text carries the 3000 owed and the paid text the 3000 paid, both without a thousands
// separator. The page in the link differs by host.
it('shares the plain amount, followed by the link to the bill', async () => {
  expect(shareText(await read(bankHost), bankHost.pageCode)).toMatch(
    /^一月管理費 開始繳費囉！待繳金額共\$3000，點此查看帳單詳情 http\S+launchApp\.html\?page=billKGI&param=id:7$/,
  )
  const settled = await read(standardHost, { BillDiffAmount: 0, BillActualAmount: 3000 })
  expect(shareText(settled, standardHost.pageCode)).toMatch(/^您已成功繳交 一月管理費 \$3000，.*page=bill&/)
})

it('warns against saving the account only if it changes every period', async () => {
  const introduction = async (IsDynamicAccount: boolean) =>
    payWays.atm.page?.introduction(await read(bankHost, { IsDynamicAccount })).map(({ text }) => text)
  expect(await introduction(false)).toEqual([''])
  expect(await introduction(true)).toContainEqual(expect.stringContaining('僅限本期使用'))
})

// The first two cases share 13001 and differ only in the last number, so the outcome has to depend
// on both. A lost write stays 'unknown', as the transfer may have gone through.
it.each<[Error, string]>([
  [new WalletFailure('sdk', 13001, 1302), 'needsSetUp'],
  [new WalletFailure('sdk', 13001, 1310), 'failed'],
  [new WalletFailure('sdk', 13002), 'cancelled'],
  [new WalletFailure('stopped'), 'stopped'],
  [new WalletFailure('noValue'), 'notStarted'],
  [new LostWrite(), 'unknown'],
])('a failed transfer %# is "%s"', (failure, outcome) => expect(transferOutcome(failure)).toBe(outcome))

// A Sort of 0 counts as no position, so that ad goes last although 0 is the lowest number.
it('shows the ads that have a position first', () => {
  const ads = [2, 0, 1].map((Sort) => ({ ComponentId: `ad${Sort}`, Additional: { DynamicData: { Sort } } }))
  expect(orderAds(ads, () => 0).map(({ ComponentId }) => ComponentId)).toEqual(['ad1', 'ad2', 'ad0'])
})
