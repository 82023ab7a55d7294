import type { SentList } from '@/base/data'
import { billServiceKGIRequest, billServiceRequest } from '../hosts'
import { url, type Id } from '../http'

/** The fields that the bills of both hosts have. */
export interface BillFields {
  BillId: Id
  BillBulkName: string
  BillCommitteeName: string
  TabletNote: string
  BillShouldAmount: number | string
  BillActualAmount: number | string
  /** Paid minus billed: negative while money is owed. */
  BillDiffAmount: number
  MarkPaid: boolean
  ShowMarkPaid: boolean
  BillTerms: SentList<{ Name: string; Amount: number }>
  BillBulkCommunicationBar?: string
  BillCommunicationBar?: string
  BillVirtualAccount: string | null
  BillBarcode1?: string
  BillBarcode2?: string
  BillBarcode3?: string
}

interface Receipt {
  Sn: string
  PayDate: string
  Amount: number
  HandlingFee: number
}

/** A bill of the standard host. */
interface BillRecord extends BillFields {
  DueDate: string
  /** The bill can be marked as paid until then. */
  BarcodeDate: string
  Receipts: SentList<Receipt & { Way: string; ConfigHandlingFeeModeId: string }>
  ConfigPayWays: SentList<{ Id: Id; ShowName: string; HandlingFee: number; ConfigHandlingFeeModeEnumName: string }>
}

/** A bill of the bank-collection host. */
interface KGIBillRecord extends BillFields {
  BillBulkId: Id
  BillDueDate: string
  /** The bill can be marked as paid until then. */
  BillBarcodeDate: string
  /** The account and barcodes change every period. */
  IsDynamicAccount: boolean
  Receipts: SentList<Receipt & { ReceiptWayName: string; HandlingFeeMode: string }>
  ConfigPayWays: SentList<{ Id: Id; ConfigPayWayName: string; HandlingFee: number; HandlingFeeMode: string }>
}

/** The error body of the bank-collection host. */
export interface BillKGIError {
  ErrorCode: number
  Messages: SentList<string>
}

const standard = billServiceRequest.resident
const bank = billServiceKGIRequest.resident

export const residentBill = (billId: Id) => standard.get<BillRecord>(url`/Resident/Bill/${billId}`)
export const residentBillMarkPaid = (billId: Id, markPaid: boolean) =>
  standard.patch(url`/Resident/Bill/${billId}`, undefined, { query: { markPaid } })
/** The URL of the bank's card payment page. */
export const residentBillPayment = (billId: Id) => standard.get<string>(url`/Resident/Bill/${billId}/Payment`)

export const kgiBill = (billId: Id) => bank.get<KGIBillRecord>(url`/Resident/Bill/${billId}`, {}, { bare: true })
/** The body of a successful response may be empty. */
export const kgiBillMarkPaid = (billId: Id, MarkPaid: boolean) =>
  bank.post<string>(url`/Resident/Bill/${billId}/MarkPaid`, { MarkPaid }, { bare: 'text' })
export const kgiBillPaymentUrl = (bulkId: Id, billId: Id) =>
  bank.get<{ Url: string }>(url`/Payment/BillBulk/${bulkId}/Bill/${billId}/Url`, {}, { bare: true })
