/*
 * Puts the two bill hosts behind one interface, so that the pages work with a single Bill shape
 * and ask the host object for whatever differs. `read` turns a host's record into a Bill, from the
 * shared fields of `commonFields` plus its own. The two refusal methods turn a failed request into
 * a message and the page's next step, or into undefined where the page's general handling applies.
 * The standard host's error codes count only with an HTTP error status, the bank-collection host's
 * count with any status. Neither host object keeps state.
 */
import { listOf, sum } from '@/base/data'
import { dueTimeOf, formatDate } from '@/base/dates'
import { formatThousands } from '@/base/formats'
import { sentDay } from '@/base/sentDates'
import {
  kgiBill,
  kgiBillMarkPaid,
  kgiBillPaymentUrl,
  residentBill,
  residentBillMarkPaid,
  residentBillPayment,
  type BillFields,
  type BillKGIError,
} from '@/backend/endpoints/billServices'
import { ApiFailure, dataOf } from '@/backend/http'
import type { KeyOf } from '@/i18n/messages'
import type { t } from '../texts'
import { householdOf, type Bill, type WayRules } from './bill'

/** Everything in which the two bill hosts differ. */
export interface BillHost extends WayRules {
  /**
   * Becomes part of a payment's subject, because both hosts may use the same bill id.
   */
  origin: Bill['origin']
  detailPage: 'billDetail' | 'billKGIDetail'
  modePage: 'billMode' | 'billKGIMode'
  /** Names the detail page in a shared link. */
  pageCode: string
  analyticsPrefix: string
  bankCode: string
  bankLabel: KeyOf<typeof t>
  /** The amount shown above the store barcodes. */
  storeAmount: (bill: Bill, fee: number) => string
  read: (id: string) => Promise<Bill>
  /**
   * Must reject if the mark wasn't saved, as the page shows the new mark once this resolves.
   */
  mark: (bill: Bill, isMarked: boolean) => Promise<unknown>
  readCardUrl: (bill: Bill) => Promise<string>
  /** The host's reason for not showing a bill, after which the page closes. */
  loadRefusal: (error: unknown) => { message: string; as: 'toast' | 'alert' } | undefined
  /** The host's reason for not taking a card payment. */
  cardRefusal: (error: unknown) => { message: string; next: 'back' | 'reload' } | undefined
}

/**
 * Accepts a fee sent as text, such as '15'. A fee that isn't charged on top, is absent or isn't a
 * number becomes 0.
 */
const feeIf = (isCharged: boolean, fee: unknown) => (isCharged && Number(fee)) || 0

/**
 * Turns the sign of the balance around: a BillDiffAmount of -3000 becomes 3000 owed, and 200
 * becomes -200, an overpaid bill. The mark counts only if the host also sends ShowMarkPaid.
 */
function commonFields(id: string, record: BillFields) {
  // Without this check, an answer that lacks the balance would read as paid.
  const owed = -parseFloat(String(record.BillDiffAmount))
  if (Number.isNaN(owed)) throw new Error('The bill has no balance')
  return {
    id,
    title: record.BillBulkName,
    household: householdOf(record),
    billed: Number(record.BillShouldAmount) || 0,
    paid: Number(record.BillActualAmount) || 0,
    owed,
    isMarked: record.ShowMarkPaid && record.MarkPaid,
    allowsMarking: record.ShowMarkPaid,
    items: listOf(record.BillTerms).map(({ Name, Amount }) => ({ name: Name, amount: Amount })),
    notices: [record.BillBulkCommunicationBar, record.BillCommunicationBar].flatMap((text) => (text ? [text] : [])),
    account: record.BillVirtualAccount ?? '',
    barcodes: [record.BillBarcode1, record.BillBarcode2, record.BillBarcode3],
  }
}

/** The standard host's error, if it came with an HTTP error status. */
const standardError = (error: unknown) =>
  error instanceof ApiFailure && error.status !== 200 ? error.data.ErrorMessage : null

export const standardHost: BillHost = {
  origin: 1,
  detailPage: 'billDetail',
  modePage: 'billMode',
  pageCode: 'bill',
  analyticsPrefix: 'payment_v3_',
  bankCode: '807',
  bankLabel: 'BillMode.AtmBank',
  wayIds: { atm: 2, store: 3, card: 4, wallet: 6, bankApp: 7 },
  unusedWayId: 5,
  // The limit goes by the billed amount, not by what is still owed: 40,000 can be paid in a store,
  // 40,001 can't.
  allows: (kind, billed) => kind !== 'store' || billed <= 40_000,
  // Starts from what is still owed: 1000 owed and a fee of 15 give '1,015'.
  storeAmount: (bill, fee) => formatThousands(sum([bill.owed, fee])),

  async read(id) {
    const record = dataOf(await residentBill(id))
    return {
      ...commonFields(id, record),
      origin: 1,
      bulkId: '',
      dueAt: dueTimeOf(record.DueDate),
      dueDay: sentDay(record.DueDate),
      markableUntil: dueTimeOf(record.BarcodeDate),
      isDynamicAccount: true,
      receipts: listOf(record.Receipts).map((receipt) => ({
        way: receipt.Way,
        sn: receipt.Sn,
        day: sentDay(receipt.PayDate),
        fee: feeIf(receipt.ConfigHandlingFeeModeId === 'Attach', receipt.HandlingFee),
        amount: receipt.Amount,
      })),
      ways: listOf(record.ConfigPayWays).map((way) => ({
        id: Number(way.Id),
        name: way.ShowName,
        fee: feeIf(way.ConfigHandlingFeeModeEnumName === 'Attach', way.HandlingFee),
      })),
    }
  },
  mark: (bill, isMarked) => residentBillMarkPaid(bill.id, isMarked),
  readCardUrl: async (bill) => dataOf(await residentBillPayment(bill.id)),
  loadRefusal(error) {
    const refusal = standardError(error)
    // Other codes give undefined, so the detail page opens no dialog for them.
    return refusal?.Code === 400002 ? { message: refusal.Description, as: 'toast' } : undefined
  },
  cardRefusal(error) {
    const refusal = standardError(error)
    // Code 500000 gets no message of its own; the page then shows its general error with a retry.
    return refusal && refusal.Code !== 500000 ? { message: refusal.Description, next: 'reload' } : undefined
  },
}

/** The bank-collection host's messages, if its error code is one of these. */
function bankMessage(error: unknown, codes: number[]) {
  if (!(error instanceof ApiFailure)) return undefined
  // An answer without a code counts as 0, which is in none of the lists below.
  const { ErrorCode = 0, Messages } = error.data as Partial<BillKGIError>
  // Several messages become one text with a line each. An empty list gives an empty text, which
  // the callers treat like no refusal.
  return codes.includes(ErrorCode) && Array.isArray(Messages) ? Messages.join('\n') : undefined
}

export const bankHost: BillHost = {
  origin: 2,
  detailPage: 'billKGIDetail',
  modePage: 'billKGIMode',
  pageCode: 'billKGI',
  analyticsPrefix: 'payment_v4_',
  bankCode: '809',
  bankLabel: 'BillKGIMode.AtmBank',
  wayIds: { atm: 1, store: 2, card: 3, wallet: 5, bankApp: 6 },
  unusedWayId: 4,
  // In whole amounts, a store takes 11 to 60,000 and a card takes 11 or more. The other ways have
  // no limit.
  allows: (kind, billed) => (kind === 'store' ? billed > 10 && billed <= 60_000 : kind !== 'card' || billed > 10),
  // Starts from the billed amount, even if part of it is paid: 3000 billed, 1000 owed and a fee of
  // 15 give '3015', without a thousands separator.
  storeAmount: (bill, fee) => String(sum([bill.billed, fee])),

  async read(id) {
    const record = dataOf(await kgiBill(id))
    return {
      ...commonFields(id, record),
      origin: 2,
      bulkId: String(record.BillBulkId),
      dueAt: dueTimeOf(record.BillDueDate),
      dueDay: formatDate(record.BillDueDate, 'YYYY/MM/DD'),
      markableUntil: dueTimeOf(record.BillBarcodeDate),
      isDynamicAccount: record.IsDynamicAccount,
      receipts: listOf(record.Receipts).map((receipt) => {
        // Here the fee is added to the receipt's amount, so 1000 with an extra fee of 15 is listed
        // as 1015. The standard host's receipts keep the two apart.
        const fee = feeIf(receipt.HandlingFeeMode === 'Extra', receipt.HandlingFee)
        const day = sentDay(receipt.PayDate)
        return { way: receipt.ReceiptWayName, sn: receipt.Sn, day, fee, amount: sum([receipt.Amount, fee]) }
      }),
      ways: listOf(record.ConfigPayWays).map((way) => ({
        id: Number(way.Id),
        name: way.ConfigPayWayName,
        fee: feeIf(way.HandlingFeeMode === 'Extra', way.HandlingFee),
      })),
    }
  },
  async mark(bill, isMarked) {
    const body = dataOf(await kgiBillMarkPaid(bill.id, isMarked))
    // A request that succeeds can still carry an error in its text. 'ErrorCode: 0' passes; a code
    // that begins with 1 to 9 rejects, and the page keeps the old mark.
    if (/ErrorCode:\s*[1-9]/.test(body)) throw new Error('The host refused the mark')
  },
  readCardUrl: async (bill) => dataOf(await kgiBillPaymentUrl(bill.bulkId, bill.id)).Url,
  loadRefusal(error) {
    // 404002 closes the page here, while after a card attempt the same code leads to a reload.
    const message = bankMessage(error, [400027, 404002, 403000])
    return message ? { message, as: 'alert' } : undefined
  },
  cardRefusal(error) {
    // These codes are looked up first because they end the visit: the page goes back after the
    // message. Those of the second list reload the bill instead.
    const final = bankMessage(error, [400027, 403000])
    if (final) return { message: final, next: 'back' }
    const message = bankMessage(error, [400017, 400019, 400020, 400028, 404001, 404002])
    return message ? { message, next: 'reload' } : undefined
  },
}

/**
 * Page names other than the bank-collection host's two get the standard host.
 */
export const hostOfPage = (page: BillHost['detailPage' | 'modePage']) =>
  page === bankHost.detailPage || page === bankHost.modePage ? bankHost : standardHost
