/*
 * Builds sample data for the parcel pages from the back end's unclaimed parcels, and fills the
 * store with the result of an opened locker.
 */
import { postalUnclaimedPostals } from '@/backend/endpoints/parcels'
import { dataOf } from '@/backend/http'
import { useSmartLockerStore } from './lockers/smartLocker'

/** What the parcel list hands to a locker page. */
const handOver = (comId: string, PdId: number) => async () => {
  // Only the first 50 parcels are searched; for a `PdId` that isn't among them, `postal` is
  // undefined.
  const { Postals } = dataOf(await postalUnclaimedPostals({ ComId: comId, Offset: 0, MaxCount: 50 }))
  return { comId, postal: Postals.find((parcel) => parcel.PdId === PdId) }
}

export const parcelAtOffice = handOver('18030501', 7001)
export const parcelInLocker = handOver('18030501', 7003)
export const parcelWithDeclinedRequest = handOver('18030501', 7007)
export const parcelWithExpiringCode = handOver('21090302', 7011)
export const parcelWithFixedCode = handOver('21021003', 7014)

/**
 * `formatPostalNumbers` turns the first list into "#407, #412x2".
 */
export const openedLockers = () =>
  useSmartLockerStore().setPostalListFromLocker({
    Success: [{ Name: '大廳 A - 03', PostalCount: 3, PostalNumberList: [412, 407, 412] }],
    Fail: [{ Name: '大廳 A - 11', PostalCount: 1, PostalNumberList: [398] }],
  })
