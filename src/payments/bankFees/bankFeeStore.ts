import type { BankFee, BankFeeMain } from '@/backend/endpoints/bills'
import { memberState, shared } from '@/backend/store/state'

/** What the list of bank fees hands to the detail page. */
export const useBankFeeStore = shared(() => {
  const [paymentFeeMain, setPaymentFeeMain] = memberState<BankFeeMain | null>(null)
  const [paymentListData, setPaymentListData] = memberState<BankFee[]>([])
  return { paymentFeeMain, setPaymentFeeMain, paymentListData, setPaymentListData }
})
