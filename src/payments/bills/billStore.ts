import { memberState, shared } from '@/backend/store/state'
import type { Bill } from './bill'

export const useBillStore = shared(() => {
  /** The bill that a detail page hands to its payment method page. */
  const [billDetail, setBillDetail] = memberState<Bill | null>(null)

  /** The handed-over bill, if it is this one. The two hosts may use the same id. */
  const findBill = (origin: Bill['origin'], id?: string) =>
    billDetail.value?.origin === origin && billDetail.value.id === id ? billDetail.value : null

  return { billDetail, setBillDetail, findBill }
})
