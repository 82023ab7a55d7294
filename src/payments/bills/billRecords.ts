import type { Id } from '@/backend/http'

/** The fields that the bills of both hosts have. */
interface Bill {
  BillId: Id
  BillBulkName: string
  BillCommitteeName: string
  TabletNote: string
  BillShouldAmount: number
  BillActualAmount: number
  /** Paid minus billed: negative while money is owed. */
  BillDiffAmount: number
  MarkPaid: boolean
  ShowMarkPaid: boolean
  BillTerms: { Name: string; Amount: number }[]
  BillBulkCommunicationBar?: string
  BillCommunicationBar?: string
  BillVirtualAccount: string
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
export interface BillRecord extends Bill {
  DueDate: string
  /** The bill can be marked as paid until then. */
  BarcodeDate: string
  Receipts: (Receipt & { Way: string; ConfigHandlingFeeModeId: string })[]
  ConfigPayWays: { Id: number; ShowName: string; HandlingFee: number; ConfigHandlingFeeModeEnumName: string }[]
}

/** A bill of the bank-collection host. */
export interface KGIBillRecord extends Bill {
  BillBulkId: Id
  BillDueDate: string
  /** The bill can be marked as paid until then. */
  BillBarcodeDate: string
  /** The account and barcodes change every period. */
  IsDynamicAccount: boolean
  Receipts: (Receipt & { ReceiptWayName: string; HandlingFeeMode: string })[]
  ConfigPayWays: { Id: number; ConfigPayWayName: string; HandlingFee: number; HandlingFeeMode: string }[]
}
