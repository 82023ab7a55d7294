import type { CommunityEntry } from '@/backend/store/communities'
import { memberState, shared } from '@/backend/store/state'
import type { BillRecord, KGIBillRecord } from './billRecords'

/** @public */
export const useBillStore = shared(() => {
  /** The bill that a detail page hands to its payment method page. */
  const [billDetail, setBillDetail] = memberState<BillRecord | KGIBillRecord | null>(null)
  /** The communities that have bills. */
  const [billComGroup, setBillComGroup] = memberState<CommunityEntry[] | null>(null)
  return { billDetail, setBillDetail, billComGroup, setBillComGroup }
})
