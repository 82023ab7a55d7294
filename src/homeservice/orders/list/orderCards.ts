/*
 * Turns an order summary into what the list shows: the tabs it belongs to, whether it is marked,
 * and the labelled facts on its card. The order's stage and service mode decide nearly all of
 * this. The functions keep no state, but withConfirmedData has to come first, because the time and
 * address facts read those fields straight from the order. Each helper for a fact returns a list,
 * empty if there is nothing to tell, so that factsOf can simply join them.
 */
import { listOf } from '@/base/data'
import { formatDate, timeOf } from '@/base/dates'
import { $priceFormat } from '@/base/formats'
import type { OrderSummary } from '@/backend/records/orders'
import { $getTimeSlot } from '../../booking/timeRules'
import { orderDate } from '../orderDate'
import { doneStages, endedStages, inServiceStage } from '../stages'
import { t } from './texts'

export const isDone = ({ process_id }: OrderSummary) => doneStages.includes(process_id)
export const isInService = ({ process_id }: OrderSummary) => process_id === inServiceStage
const isEnded = ({ process_id }: OrderSummary) => endedStages.includes(process_id)

const modeOf = ({ ServiceProcessMode }: OrderSummary) => ServiceProcessMode?.Mode
export const isLogisticService = (order: OrderSummary) => ['KTJLogistic', 'TCatLogistic'].includes(modeOf(order) ?? '')
export const isLaundryService = (order: OrderSummary) => modeOf(order) === 'Laundry'

/** The order with the address and time that the vendor has confirmed. */
export function withConfirmedData(order: OrderSummary): OrderSummary {
  const { CustomerOrderCheck: check } = order
  if (!check) return order
  const { address, reservation_datetime } = check
  // A copy, so the order passed in stays as it was. An empty post code, city or area falls back to
  // the order's own, but the address and time are taken as they are.
  return {
    ...order,
    post_id: check.post_id || order.post_id,
    city: check.city || order.city,
    area: check.area || order.area,
    address,
    reservation_datetime,
  }
}

/** A quotation waits for an answer, or the member hasn't looked at the order since it was completed. */
export const needsAttention = (order: OrderSummary) =>
  isEnded(order) ? isDone(order) && !order.completed_order_is_read : order.IsQuotedPrice

/** An order without a payment status must not break the list. */
const canPay = ({ PaymentStatus }: Partial<OrderSummary>) => PaymentStatus?.CanPay

/** The tabs: to be paid, to be confirmed, in service, ended. An unpaid order is also in the tab of its stage. */
export const groupByTab = (orders: OrderSummary[]): OrderSummary[][] => {
  // Ended orders go first, so a cancelled order that could still be paid doesn't turn up under
  // those to be paid.
  const open = orders.filter((order) => !isEnded(order))
  // The position in this list is the tab's id in useOrderList, so it must match the order of the
  // tab labels there.
  return [
    open.filter(canPay),
    open.filter((order) => !isInService(order)),
    open.filter(isInService),
    orders.filter(isEnded),
  ]
}

const halfAnHour = 30 * 60_000

function timeOfDay(order: OrderSummary) {
  const { reservation, order_reservation: booked } = order
  // These orders show a single time of day, taken from reservation_datetime. The others show a
  // slot's title or the booked period.
  if (isInService(order) || (isEnded(order) && order.CustomerOrderCheck)) {
    const isDispatched = order.OrderServiceTime?.IsDispatchTechnicianMode
    return formatDate(timeOf(order.reservation_datetime) + (isDispatched ? halfAnHour : 0), 'HH:mm')
  }
  if (reservation) return $getTimeSlot(reservation)[0]?.title ?? ''
  if (!booked) return ''
  // A time that formats to nothing is dropped before joining: 09:00 and 12:00 give "09:00-12:00",
  // and 09:00 alone gives "09:00".
  return [booked.start_time, booked.due_time].flatMap((time) => formatDate(time, 'HH:mm') || []).join('-')
}

export const serviceTime = (order: OrderSummary) =>
  `${orderDate(order.reservation_datetime)} ${timeOfDay(order)}`.trim()

/** Hides every other character: "王小明" is shown as "王＊明". */
const maskName = (name: string) => Array.from(name, (letter, index) => (index % 2 ? '＊' : letter)).join('')

function shippingFact(order: OrderSummary) {
  const { OrderShipment: shipment, OrderStatus, process_id } = order
  if (!shipment) return []
  if (isInService(order)) {
    // The entry for the order's present stage, whose date is the one shown. Without such an entry
    // the label stays, with an empty value.
    const sent = listOf(OrderStatus).find((stage) => stage.process_id === process_id)
    return [{ label: t('ServiceOrderList.ActualShipmentDateTitle'), value: orderDate(sent?.process_datetime) }]
  }
  if (process_id !== 1 && process_id !== 8) return []
  const date = orderDate(shipment.EstimatedShippingDate)
  return [
    { label: t('ServiceOrderList.ExpectedShipmentDateTitle'), value: date || t('ServiceOrderList.AwaitConfirmation') },
  ]
}

function placeFact(order: OrderSummary) {
  if (isLogisticService(order)) {
    const name = listOf(order.order_contacts)[0]?.name ?? ''
    // With several contacts, or without sending data, the card leaves the recipient out
    // altogether.
    const isSingle = order.OrderSend && !order.OrderSend.MultiContact
    return isSingle ? [{ label: t('ServiceOrderList.OrderContactsTitle'), value: maskName(name) }] : []
  }
  // The key is put together here, so both ShipmentAddressTitle and ServiceAddressTitle must exist
  // in the texts, though neither is found by searching for its full name.
  const label = t(`ServiceOrderList.${order.IsProductModeOrder ? 'Shipment' : 'Service'}AddressTitle`)
  const place = [order.city, order.area, order.address].map((part) => part || '').join('')
  return [{ label, value: `${order.post_id || ''} ${place}`.trim() }]
}

function amountFact({ process_id, QuotationAmount, cost }: OrderSummary) {
  // Tests the type and not the truth of the amount, since a quotation of 0 is a valid one. The
  // label below follows the same choice.
  const isQuoted = process_id === 8 && typeof QuotationAmount === 'number'
  const amount = isQuoted ? QuotationAmount : cost
  // A cost of null, for one, gives no fact at all, not a price of 0.
  if (!Number.isFinite(amount)) return []
  const label = t(`ServiceOrderList.${isQuoted ? 'Quotation' : 'Order'}AmountTitle`)
  return [{ label, value: `$${$priceFormat(amount)}` }]
}

/** What a card tells about its order. */
export function factsOf(order: OrderSummary): { label: string; value: string }[] {
  // An order in service or ended shows a service time only if it is neither a parcel, laundry nor
  // a product order.
  const isVisit = !isLogisticService(order) && !isLaundryService(order) && !order.IsProductModeOrder
  const showsTime = isVisit && (isEnded(order) || isInService(order))
  return [
    ...(isLogisticService(order) ? [] : [{ label: t('ServiceOrderList.OrderSnTitle'), value: order.order_sn }]),
    ...(showsTime ? [{ label: t('ServiceOrderList.ServiceTimeTitle'), value: serviceTime(order) }] : []),
    ...shippingFact(order),
    ...placeFact(order),
    ...amountFact(order),
  ]
}
