/*
 * Reads the progress of an order's parcel and turns it into steps to draw. `readPackageProgress`
 * fetches the detailed list if the order carries progress details, and otherwise composes a record
 * of the same shape from the order and its logistics. `getProgressList` takes either one.
 */
import { listOf } from '@/base/data'
import { sentMinute } from '@/base/sentDates'
import { kTJGetOrderLogisticDetail, type ParcelProgress } from '@/backend/endpoints/logistics'
import { dataOf } from '@/backend/http'
import { hostWord } from '@/i18n/hostWords'
import type { Step, StepLook } from '@/ui/status/steps'
import type { OrderRecords } from '../records'

/**
 * The list may be null here, for a record composed without the detailed steps.
 */
export type PackageProgressData = Omit<ParcelProgress, 'ProgressRateList'> & {
  ProgressRateList: ParcelProgress['ProgressRateList'] | null
}

/** Null if nothing is known about the parcel yet. */
export async function readPackageProgress({
  orderDetailData: order,
  logistics,
}: OrderRecords): Promise<PackageProgressData | null> {
  const [contact] = listOf(order.CustomerOrders.order_contacts)
  if (!contact) return null
  if (listOf(order.LogisticOrderServiceInfo?.ProgressDetailList).length)
    return dataOf(await kTJGetOrderLogisticDetail({ OrderContactId: contact.id }))
  if (!logistics) return null
  // Absent values become empty strings or 0 to fit the type; the null list leaves the latest state
  // as all there is to show.
  return {
    ContactAddress: contact.address,
    ContactName: contact.name,
    ContactPhone: contact.phone,
    ContactTel: contact.tel,
    LastProgressRate: logistics.ServiceLogisticStatusName ?? '',
    OrderContactId: contact.id,
    OrderId: order.CustomerOrders.order_id,
    PickUpNO: logistics.PICKUP_NO ?? '',
    ProgressRateList: null,
    SendDays: order.CustomerOrders.OrderSend?.SendDays ?? 0,
    TrackingNumber: logistics.TrackingNumber ?? '',
  }
}

/**
 * Matters only when no step is marked as the current one.
 */
const failures = ['配送異常', '已退回']

interface Labels {
  status: string
  station: string
}

/** The carrier's steps, and how the latest state looks above them. */
export function getProgressList(data: PackageProgressData, { status, station }: Labels) {
  const steps = listOf(data.ProgressRateList)
  // Gives -1 if no step is current. `current` is then undefined, and the name of the latest state
  // decides whether things look bad.
  const now = steps.findIndex(({ IsNowProgress }) => IsNowProgress)
  const current = steps[now]
  const isBad = current ? current.ServiceLogisticStatusIsAbnormal : failures.includes(data.LastProgressRate)

  // With the third of four steps current, `now` is 2: places 0 and 1 are past, 2 is a success or
  // an error, and 3 is next. With `now` at -1 every step is next.
  function lookOf(
    { IsNowProgress, ServiceLogisticStatusIsAbnormal: isAbnormal }: (typeof steps)[number],
    place: number,
  ) {
    if (IsNowProgress) return isAbnormal ? 'error' : 'success'
    if (place >= now) return 'next'
    return isAbnormal ? 'pastError' : 'past'
  }

  // Missing details are filtered out, so a label never stands without its value.
  const list = steps.map((step, place): Step => ({
    title: hostWord(step.ServiceLogisticStatusName),
    look: lookOf(step, place),
    details: [
      step.LogisticUpdateStatusName && status + hostWord(step.LogisticUpdateStatusName),
      step.LogisticUpdateStation && station + step.LogisticUpdateStation,
      sentMinute(step.LogisticUpdateStatusDateTime),
    ].filter(Boolean),
  }))
  const look: StepLook = isBad ? 'error' : 'success'
  return { look, list }
}
