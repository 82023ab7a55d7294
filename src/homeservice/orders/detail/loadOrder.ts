import { $sleep, isSameContent, listOf } from '@/base/data'
import { isBeingBooked, settlePayments } from '@/backend/cache/sent'
import {
  orderCheckHasWriteOffData,
  orderGetIntegrationOrderWriteoff,
  orderGetOrderDetailsInfo,
  orderGetOrderStatus,
} from '@/backend/endpoints/orders'
import { productModeOrderRetryPaidEvent } from '@/backend/endpoints/orderPayments'
import { orderQuotationLast } from '@/backend/endpoints/quotations'
import {
  orderCheckOrderHasFullScoreAndRandomNPS,
  orderGetOrderScore,
  orderGetOrderScorePicture,
} from '@/backend/endpoints/ratings'
import { recommendOfferGetRecommendOfferDataByServiceId } from '@/backend/endpoints/services'
import { orderSendJobGetOrderAcceptanceByOrderId } from '@/backend/endpoints/vendors'
import { dataOf, listFrom, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { succeeded } from '@/device/platform'
import { orderSubject } from '../../payment/payment'
import { readService } from '../../serviceRecord'
import { loadServicePhotos, noServicePhotos } from '../servicePhotos'
import { servicedStages } from '../stages'
import { loadLaundry } from './laundry/loadLaundry'
import { orderFacts } from './orderFacts'
import { loadMatching } from './matching/loadMatching'
import { loadParcels } from './parcels/loadParcels'
import type { OrderHead, OrderRecords, RatingRecords } from './records'
import { loadCodes } from './serialNumbers/loadCodes'
import { t } from './texts'

/** For records that the page can do without. */
const orElse =
  <T>(value: T) =>
  () =>
    value

const isJustRated = (orderId: string) => String(useAppStore().checkIsNPSPopupOpen) === orderId

async function loadRating(orderId: string): Promise<RatingRecords> {
  const orderScore = listFrom(await orderGetOrderScore({ order_id: orderId })).at(-1)
  if (!orderScore) return { orderScore: null, asksForNps: null }
  const [photos, nps] = await Promise.all([
    orderGetOrderScorePicture({ OrderScoreId: orderScore.score_id }).then(listFrom),
    isJustRated(orderId) ? orderCheckOrderHasFullScoreAndRandomNPS({ OrderId: orderId }) : null,
  ])
  const photoList = photos.sort((a, b) => Number(a.IsAfter) - Number(b.IsAfter))
  return { orderScore: { ...orderScore, photoList }, asksForNps: nps && nps.Data === true }
}

async function loadService(ServiceId: Id) {
  const [introData, offers] = await Promise.all([
    readService(ServiceId),
    recommendOfferGetRecommendOfferDataByServiceId({ ServiceId }).then(listFrom).catch(orElse([])),
  ])
  if (!introData) throw new Error('The order has no service')
  return {
    introData,
    hasRecommendOffer: offers.length > 0,
    hasRecommendOfferBonus: offers.some(({ RecommendBonus }) => RecommendBonus > 0),
  }
}

const loadAcceptances = (OrderId: string) =>
  orderSendJobGetOrderAcceptanceByOrderId({ OrderId })
    .then((answer) => listFrom(answer).filter((acceptance) => listOf(acceptance.AcceptanceFormList).length))
    .catch(orElse([]))

/** For an order that comes without its payment status: it can be read, but not paid. */
const unknownPayment = { Id: 0, Name: '', CanPay: false, HasFullPayment: false }

interface Price {
  CustomerOrders: { cost: number }
  Payment: { AmountToPay: number } | null
}

export const amountDue = ({ CustomerOrders, Payment }: Price) => Payment?.AmountToPay ?? CustomerOrders.cost

/** What was paid before a balance was added, if that is part of the price. */
export const paidSoFar = (order: Price) => order.CustomerOrders.cost - amountDue(order)

async function loadHead(orderId: string): Promise<OrderHead> {
  const detail = dataOf(await orderGetOrderDetailsInfo({ orderId }))
  const PaymentStatus = { ...unknownPayment, ...detail.CustomerOrders.PaymentStatus }
  const CustomerOrders = { ...detail.CustomerOrders, PaymentStatus }
  const head = { orderId, orderDetailData: { ...detail, CustomerOrders } }
  const { hasPaid, isPendingPayment } = orderFacts(head)
  if (hasPaid || isPendingPayment) settlePayments([orderSubject(orderId)])
  settlePayments([orderSubject(orderId, true)], hasPaid ? undefined : paidSoFar(detail))
  if (PaymentStatus.CanPay && isBeingBooked(orderSubject(orderId, isPendingPayment), amountDue(detail)))
    Object.assign(PaymentStatus, { CanPay: false, Name: t('ServiceOrderDetail.PaymentBeingBooked') })
  return head
}

/** After this many milliseconds, the order is shown without waiting for the back end to book payments. */
const longestCheck = 1000

/** How a page follows what the back end books while its order is read. */
export interface Booking {
  /** Called if the order has changed since it was read. */
  onLate: () => unknown
  /** The payment of goods has been processed again. Once is enough for a page. */
  hasRetried?: boolean
}

/** Goods get their shipping date when they are paid, so without one, the payment is processed again. Nobody waits for it. */
async function completeGoods({ orderId, orderDetailData }: OrderHead, check: Promise<unknown>, booking: Booking) {
  const { IsProductModeOrder, OrderShipment } = orderDetailData.CustomerOrders
  if (!IsProductModeOrder || OrderShipment?.EstimatedShippingDate || booking.hasRetried) return
  booking.hasRetried = true
  await check
  if (await succeeded(productModeOrderRetryPaidEvent({ OrderId: orderId }))) booking.onLate()
}

/** The order once the back end has booked what has been paid, unless that takes long. */
async function bookPayments(order: OrderHead, check: Promise<unknown>, booking: Booking): Promise<OrderHead> {
  void completeGoods(order, check, booking)
  const { HasFullPayment, CanPay } = order.orderDetailData.CustomerOrders.PaymentStatus
  if (HasFullPayment && !CanPay) return order
  const isLate = await Promise.race([check.then(() => false), $sleep(longestCheck).then(() => true)])
  if (!isLate) return loadHead(order.orderId)
  void check.then(booking.onLate)
  return order
}

/** Everything that belongs to the order. */
async function loadRecords(head: OrderHead): Promise<OrderRecords> {
  const { orderId } = head
  const { CustomerOrders: order } = head.orderDetailData
  const { orderIsDone, isQuotationMode } = orderFacts(head)
  const service = loadService(order.service_id)
  const [
    serviceRecords,
    rating,
    photos,
    parcels,
    laundry,
    orderStatus,
    acceptanceFormList,
    orderQuotation,
    matching,
    codes,
  ] = await Promise.all([
    service,
    orderIsDone ? loadRating(orderId) : { orderScore: null, asksForNps: null },
    servicedStages.includes(order.process_id) ? loadServicePhotos(orderId, order) : noServicePhotos,
    loadParcels(head, service),
    loadLaundry(head),
    orderGetOrderStatus({ order_id: orderId }).then(listFrom),
    loadAcceptances(orderId),
    isQuotationMode ? orderQuotationLast({ orderId }).then(dataOf).catch(orElse(null)) : null,
    loadMatching(head),
    loadCodes(head, service),
  ])
  return {
    ...head,
    ...serviceRecords,
    ...rating,
    ...photos,
    ...parcels,
    ...laundry,
    orderStatus,
    acceptanceFormList,
    orderQuotation,
    matching,
    codes,
  }
}

/**
 * Reads an order with everything that belongs to it. Meanwhile, the back end books what has been paid. Leave `booking` out to
 * read the order as it is. `onHead` gets its own record, before what belongs to it has come.
 */
export async function loadOrder(
  orderId: string,
  booking?: Booking,
  onHead?: (head: OrderHead) => void,
): Promise<OrderRecords> {
  const check = booking && succeeded(orderCheckHasWriteOffData({ OrderId: orderId }))
  if (booking) void succeeded(orderGetIntegrationOrderWriteoff({ OrderId: orderId })) // the same for refunds, which takes long
  const first = await loadHead(orderId)
  onHead?.(first)
  const [records, head] = await Promise.all([loadRecords(first), check ? bookPayments(first, check, booking) : first])
  const order = isSameContent(head, first) ? records : await loadRecords(head)
  if (orderFacts(order).orderIsDone && isJustRated(orderId)) useAppStore().checkIsNPSPopupOpen = false // only once all of it has loaded
  return order
}
