import type { SentList } from '@/base/data'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { apiRequest } from '../hosts'
import { url, type Id } from '../http'

const { device, open } = apiRequest

/** A bill of either bill host. */
export interface BillListRow {
  /** "KGI" for the bank-collection host. */
  Origin: string
  BillId: Id
  BillBulkName: string
  BillCommitteeName: string
  TabletNote: string
  BillDueDate: string
  /** Negative while money is owed. */
  BillDiffAmount: number
  MarkPaid: boolean
  BillSettlementStatus: string
}

/** The fee that a bank collects for a community; null where none does. */
export interface BankFeeMain {
  /** 1 or "1" if the community uses the service. */
  is_mm_fee: number | string
  community: string
  mm_banksn: string
  mm_bank: string
}

export interface BankFee {
  bd_id: Id
  bank_ym: string
  tablet_note: string
  /** 1 or "1" if the bill is paid. */
  is_payment: number | string
  due_date: string
  fee: number
  fee_list: SentList<{ name: string; price: number }>
  code1: string
  code2: string
  code3: string
  atm: string
  atm_note: string
  bank_sn: string
  bank_tel: string | null
  bank_address: string | null
}

/** The communities that have bills. */
export const billCommunity = () => device.get<unknown[]>('/v3.22/Bill/Community')
export const billProcessing = (query: { ComId: string }) =>
  device.get<{ ProcessingBillList: SentList<BillListRow> }>('/v3.51/Bill/Processing', query)
export const billExpired = (query: { ComId: string }) =>
  device.get<{ ExpiredBillList: SentList<BillListRow> }>('/v3.51/Bill/Expired', query)
/** The encrypted bill that is handed to a bank's app. `Origin`: 1 standard host, 2 bank-collection host. */
export const billEncryption = (billId: Id, query: { Origin: 1 | 2 }) =>
  device.get<{ Cyphertext: string }>(url`/v3.22/Bill/Encryption/${billId}`, query)

const inCommunity = (com_id: string) => ({ com_id, code: $getLocalStorageControl('code') })

export const bankFeeQueryCommunityBankFeeMain = (comId: string) =>
  open.get<BankFeeMain>('/v3.27/BankFee/queryCommunityBankFeeMain', inCommunity(comId))
export const bankFeeQueryCommunityBankFeeList = (comId: string) =>
  open.get<BankFee[]>('/v3.27/BankFee/queryCommunityBankFeeList', inCommunity(comId))
