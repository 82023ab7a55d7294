/*
 * Collects what the carriers know about an order's parcels. `loadParcels` determines the carrier,
 * then reads the pick-up state, the logistics record and the packages side by side. The readers
 * share one promise for the pick-up state, so it is requested once and each waits for it only
 * where its choice depends on it. The rules in `courierRules` turn the answers into tracking
 * numbers and the progress overview.
 */
import {
  kTJGetKTJPickUpStatus,
  orderGetKTJOrderContactSummaryUserView,
  orderGetLogistics,
  orderGetTCatLogistics,
  orderGetTCatOrderContactSummaryUserView,
  type LogisticsRecord,
} from '@/backend/endpoints/logistics'
import { listOf } from '@/base/data'
import { dataOf, listFrom, type Id } from '@/backend/http'
import type { OrderDetail } from '@/backend/records/orders'
import { carrierOf, type Carrier } from '../../../parts/orderSteps'
import type { LoadedOrder, OrderHead, ParcelRecords } from '../records'
import {
  getPickUpStatusRepresent,
  progressOverview,
  withPickUpNote,
  withTrackingNumber,
  type PickUpState,
} from './courierRules'

/**
 * Every order without a carrier gets this same object, so it must not be changed in place.
 */
const noParcels: ParcelRecords = {
  pickUpStatus: null,
  logistics: null,
  multiplePackageList: [],
  packageProgressOverview: [],
}

/**
 * Used for both carriers, whatever the endpoint's name suggests.
 */
export const readPickUpState = async (orderId: Id) =>
  getPickUpStatusRepresent(dataOf(await kTJGetKTJPickUpStatus({ orderId })))

const parcelQuery = ({ order_id: orderId, order_sn: orderSn }: OrderDetail['CustomerOrders']) => ({
  orderId,
  orderSn,
  pairLogistics: false,
})

/** The stages in which a carrier knows about a parcel. */
const trackedStages = { KTJLogistic: [1, 2, 3, 4, 5, 6, 7, 8, 9, 10], TCatLogistic: [2, 3, 4, 5, 9, 10] }

/** The carrier has no record of the parcel yet. */
const unknownParcel: LogisticsRecord = {
  ServiceLogisticStatusName: '',
  TrackingNumber: null,
  PICKUP_NO: '',
  ProcessStatus: null,
  Status: '',
}

/** Which record counts follows from the pick-up. The whole order waits for it, so both are read meanwhile. */
async function readFirstCarrier({ CustomerOrders: order }: OrderDetail, pickUp: Promise<PickUpState>) {
  const booked = orderGetKTJOrderContactSummaryUserView(parcelQuery(order)).then(listFrom)
  const tracked = orderGetLogistics({ OrderSn: order.order_sn }).then(dataOf)
  // Without this, a failure of the request that is never awaited would surface as an unhandled
  // rejection. A failure of the one that is needed still throws at its own `await`.
  void Promise.allSettled([booked, tracked]) // the one that isn't needed may fail
  // Once the carrier has been called, the latest tracking entry counts; before that, or after an
  // error, the booking below does.
  if (!['notyet', 'error'].includes(await pickUp)) return listOf((await tracked).Response.Data).at(-1) ?? null
  const parcel = (await booked).at(-1)
  // The parcel is spread last, so its own fields win over the blanks and over the `Status` taken
  // from its name.
  return parcel ? { ...unknownParcel, Status: parcel.ServiceLogisticStatusName, ...parcel } : null
}

async function readSecondCarrier(order: OrderDetail) {
  // Asks about the first recipient only.
  const [contact] = listOf(order.CustomerOrders.OrderContactSends)
  if (!contact) return null
  const record = listOf(dataOf(await orderGetTCatLogistics({ OrderContactId: contact.OrderContactId })).Data).at(-1)
  // A missing record goes through the same rule. Its empty name isn't '待取件', so the number comes
  // from the order, or is '-'.
  return withTrackingNumber(record ?? unknownParcel, order)
}

/** Null as well when the carrier can't be reached: the progress then falls back to what the order itself tells. */
function readLogistics(order: OrderDetail, carrier: Carrier, pickUp: Promise<PickUpState>) {
  const { OrderSend, PaymentStatus, has_LastRefundAmount, process_id } = order.CustomerOrders
  const isPaidParcel = !OrderSend?.MultiContact && PaymentStatus.HasFullPayment
  // A refund lets an order through that isn't a single paid parcel, but the stage must fit in
  // either case. A paid T-Cat parcel in stage 1 gives null without a request, while KTJ would be
  // asked.
  if (!(isPaidParcel || has_LastRefundAmount) || !trackedStages[carrier].includes(process_id)) return null
  return (carrier === 'KTJLogistic' ? readFirstCarrier(order, pickUp) : readSecondCarrier(order)).catch(() => null)
}

const readPackages = (order: OrderDetail) =>
  orderGetTCatOrderContactSummaryUserView(parcelQuery(order.CustomerOrders))
    .then(listFrom)
    .catch(() => [])

/** Rejects only if the pick-up state can't be read. */
export async function loadParcels(
  { orderId, orderDetailData: order }: OrderHead,
  service: Promise<Pick<LoadedOrder, 'introData'>>,
): Promise<ParcelRecords> {
  // The service is awaited only if the order itself names no carrier.
  const carrier = carrierOf(order.CustomerOrders) ?? carrierOf((await service).introData)
  if (!carrier) return noParcels
  const pickUp = readPickUpState(orderId)
  const isForSeveral = Boolean(order.CustomerOrders.OrderSend?.MultiContact)
  // Several recipients need the packages at once, without waiting for the pick-up. A single parcel
  // needs them only in the state 'finish', where the overview takes the failure message from the
  // first package.
  const needsPackages = async () => carrier === 'TCatLogistic' && (isForSeveral || (await pickUp) === 'finish')
  const [pickUpStatus, logistics, packages] = await Promise.all([
    pickUp,
    readLogistics(order, carrier, pickUp),
    needsPackages().then((needed) => (needed ? readPackages(order) : [])),
  ])
  // The list stays empty for a single parcel even if its packages were read. The overview gets the
  // packages as they came, without the pick-up note.
  return {
    pickUpStatus,
    logistics,
    multiplePackageList: isForSeveral ? packages.map(withPickUpNote) : [],
    packageProgressOverview: progressOverview(order, { carrier, pickUpStatus, logistics, packages }),
  }
}
