import { defineStore } from 'pinia'
import type { BankFee, BankFeeMain } from '@/backend/endpoints/bills'
import { memberRef } from '@/backend/store/state'

/** What the list of bank fees hands to the detail page. */
export const useBankFeeStore = defineStore('bankFee', () => {
  const paymentFeeMain = memberRef<BankFeeMain | null>(null)
  const paymentListData = memberRef<BankFee[]>([])

  /** Whose fees they are. */
  const comId = memberRef('')

  function handOver(id: string, { main, fees }: { main: BankFeeMain | null; fees: BankFee[] }) {
    comId.value = id
    paymentFeeMain.value = main
    paymentListData.value = fees
  }

  /** A fee together with its community's bank, if the handed-over list has it. */
  function findFee(id: string) {
    const fee = paymentListData.value.find(({ bd_id }) => String(bd_id) === id)
    return fee && paymentFeeMain.value ? { main: paymentFeeMain.value, fee } : undefined
  }

  return { comId, paymentFeeMain, paymentListData, handOver, findFee }
})
