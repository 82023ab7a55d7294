import { listOf } from '@/base/data'
import type { LogisticsRecord, Parcel, PickUpStatus } from '@/backend/endpoints/logistics'
import type { OrderDetail } from '@/backend/records/orders'
import type { Carrier } from '../../../parts/orderSteps'
import type { ParcelRecords } from '../records'

// A parcel order's pick-up by the carrier, and its progress in short. The words are the back end's own and are
// compared elsewhere, so they stay Chinese in both languages.

export type PickUpState = NonNullable<ParcelRecords['pickUpStatus']>

/** An absent field is neither false nor null. */
export function getPickUpStatusRepresent(status: Partial<PickUpStatus>): PickUpState {
  const { PickUpRequested, PickUpResponse, PickUpSuccess, PickUpHasFail } = status
  if (PickUpRequested === false) return 'notyet'
  if (PickUpResponse === false) return 'inLine'
  if (PickUpResponse && PickUpSuccess) return 'complete'
  if (PickUpSuccess === false || PickUpHasFail) return 'finish'
  return PickUpSuccess === null ? 'error' : ''
}

type ProgressEntry = ParcelRecords['packageProgressOverview'][number]

export const pickUpFailed = '寄件失敗'
const notNotified = '尚未通知物流取件'
export const notifying = '正在通知物流'
export const numberAfterPickUp = '取件後提供'
const withoutNumber = '尚未取得託運單號'
export const awaitingPickUp = '待取件'

/** The tracking number of a parcel that was sent by the second carrier, which assigns it at the pick-up. */
export function withTrackingNumber(record: LogisticsRecord, order: OrderDetail): LogisticsRecord {
  const isWaiting = record.ServiceLogisticStatusName === awaitingPickUp && !record.TrackingNumber
  const TrackingNumber = isWaiting ? numberAfterPickUp : order.LogisticOrderServiceInfo?.TrackingNumber || '-'
  return { ...record, TrackingNumber }
}

export const withPickUpNote = (parcel: Parcel): Parcel =>
  parcel.ServiceLogisticStatusName === withoutNumber &&
  parcel.KTJPickUpSuccess &&
  !parcel.TrackingNumber &&
  !parcel.KTJPickUpCancel
    ? { ...parcel, TrackingNumber: numberAfterPickUp }
    : parcel

function packageState({ KTJPickUpCancel, KTJPickUpSuccess, ServiceLogisticStatusName: name }: Parcel) {
  if (KTJPickUpCancel) return '已取消'
  if (!KTJPickUpSuccess) return pickUpFailed
  return name === withoutNumber ? awaitingPickUp : name
}

/** How many packages are in each state, in order of first appearance. */
export function packageStates(packages: Parcel[]): ProgressEntry[] {
  const counts = new Map<string, number>()
  for (const state of packages.map(packageState)) if (state) counts.set(state, (counts.get(state) ?? 0) + 1)
  return [...counts].map(([ServiceProgress, Quantity]) => ({ ServiceProgress, Quantity }))
}

interface Parcels {
  carrier: Carrier
  pickUpStatus: PickUpState
  logistics: LogisticsRecord | null
  /** What the second carrier knows about each package. */
  packages: Parcel[]
}

const one = (ServiceProgress: string): ProgressEntry[] => [{ ServiceProgress, Quantity: null }]

export function progressOverview(order: OrderDetail, parcels: Parcels): ProgressEntry[] {
  const { carrier, pickUpStatus, logistics, packages } = parcels
  const { PaymentStatus, process_id, OrderSend } = order.CustomerOrders
  const prepared = listOf(order.LogisticOrderServiceInfo?.ProgressDetailList)
  const isTCat = carrier === 'TCatLogistic'
  if (prepared.length) return prepared
  if (PaymentStatus.CanPay && !PaymentStatus.HasFullPayment) return one('訂單尚未付款')
  if ([3, 4, 5].includes(process_id)) return one('已取消')
  if (pickUpStatus === 'notyet' || pickUpStatus === 'error') return one(notNotified)
  if (pickUpStatus === 'inLine') return one(notifying)
  if (pickUpStatus === 'finish' && !OrderSend?.MultiContact)
    return one(pickUpFailed).map((entry) => ({
      ...entry,
      ...(isTCat && { failMessage: packages[0]?.KTJPickUpFailMessage }),
    }))
  if (logistics?.ServiceLogisticStatusName && !(isTCat && OrderSend?.MultiContact))
    return one(logistics.ServiceLogisticStatusName)
  if (OrderSend?.MultiContact) return isTCat ? packageStates(packages) : one('－')
  return one('無資料')
}
