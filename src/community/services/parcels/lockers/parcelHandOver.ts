import type { ParcelRecord } from '@/backend/endpoints/parcels'
import { usePageNavigation } from '@/shell/page/usePageNavigation'

/** The props with which the parcel list opens a locker page. */
export interface ParcelHandOver {
  postal: ParcelRecord
  comId: string
}

/** A locker page that was opened by its address has no parcel, and goes back. */
export function useHandOver({ postal, comId }: Partial<ParcelHandOver>): ParcelHandOver | undefined {
  if (postal && comId) return { postal, comId }
  usePageNavigation().toastAndBack(null, 0)
}

export const lockerParcelOf = ({ postal, comId }: ParcelHandOver) => ({
  CommunityId: comId,
  PostalDetailId: postal.PdId,
  TabletId: postal.TabletId,
})
