/*
 * Reads a bill or bank fees under a fixed number and puts them in the matching store. Await each
 * function, since the store is filled only after the read.
 */
import { readBankFees } from './bankFees/bankFees'
import { useBankFeeStore } from './bankFees/bankFeeStore'
import { bankHost, standardHost } from './bills/billHosts'
import { useBillStore } from './bills/billStore'

export async function handOverStandardBill() {
  useBillStore().billDetail = await standardHost.read('1001')
}

export async function handOverBankBill() {
  useBillStore().billDetail = await bankHost.read('2001')
}

export async function handOverBankFees() {
  useBankFeeStore().handOver('18091001', await readBankFees('18091001'))
}
