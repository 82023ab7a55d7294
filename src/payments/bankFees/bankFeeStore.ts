import type { BankFee, BankFeeMain } from '@/backend/endpoints/bills'
import { memberState, shared } from '@/backend/store/state'

/** What the list of bank fees hands to the detail page. */
export const useBankFeeStore = shared(() => {
  const [paymentFeeMain, setPaymentFeeMain] = memberState<BankFeeMain | null>(null)
  const [paymentListData, setPaymentListData] = memberState<BankFee[]>([])

  /** Whose fees they are. */
  const [comId, setComId] = memberState('')

  function handOver(id: string, { main, fees }: { main: BankFeeMain | null; fees: BankFee[] }) {
    setComId(id)
    setPaymentFeeMain(main)
    setPaymentListData(fees)
  }

  /** A fee together with its community's bank, if the handed-over list has it. */
  function findFee(id: string) {
    const fee = paymentListData.value.find(({ bd_id }) => String(bd_id) === id)
    return fee && paymentFeeMain.value ? { main: paymentFeeMain.value, fee } : undefined
  }

  return { comId, paymentFeeMain, setPaymentFeeMain, paymentListData, setPaymentListData, handOver, findFee }
})
