import { isSameContent, listOf } from '@/base/data'
import { isBeingBooked, settlePayments } from '@/backend/cache/sent'
import {
  orderGetIntegrationOrderWriteoff,
  orderGetOrderDetailsInfo,
  orderGetOrderStatus,
  orderUpdateOrderCompletedOrderIsRead,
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
import { checkOrderIsQuotedAndUnread } from '@/shell/frame/useTabMarks'
import { orderSubject } from '../../payment/payment'
import { readService } from '../../serviceRecord'
import { loadServicePhotos, noServicePhotos } from '../servicePhotos'
import { servicedStages } from '../stages'
import { loadLaundry } from './laundry/loadLaundry'
import { orderFacts } from './orderFacts'
import { loadMatching } from './matching/loadMatching'
import { loadParcels } from './parcels/loadParcels'
import type { OrderHead, OrderRecords, RatingRecords } from './records'
import { t } from './texts'

/** For records that the page can do without. */
const orElse =
  <T>(value: T) =>
  () =>
    value

const isJustRated = (orderId: string) => String(useAppStore().checkIsNPSPopupOpen) === orderId

async function loadRating(orderId: string): Promise<RatingRecords> {
  void succeeded(orderUpdateOrderCompletedOrderIsRead({ OrderId: orderId })).then(checkOrderIsQuotedAndUnread)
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

async function loadHead(orderId: string): Promise<OrderHead> {
  const detail = dataOf(await orderGetOrderDetailsInfo({ orderId }))
  const PaymentStatus = { ...unknownPayment, ...detail.CustomerOrders.PaymentStatus }
  const CustomerOrders = { ...detail.CustomerOrders, PaymentStatus }
  const due = detail.Payment?.AmountToPay ?? CustomerOrders.cost
  settlePayments([orderSubject(orderId)], PaymentStatus.HasFullPayment ? Infinity : CustomerOrders.cost - due)
  if (PaymentStatus.CanPay && isBeingBooked(orderSubject(orderId)))
    Object.assign(PaymentStatus, { CanPay: false, Name: t('ServiceOrderDetail.PaymentBeingBooked') })
  return { orderId, orderDetailData: { ...detail, CustomerOrders } }
}

/** Reads an order with everything that belongs to it. */
export async function loadOrder(orderId: string): Promise<OrderRecords> {
  const head = await loadHead(orderId)
  const { CustomerOrders: order } = head.orderDetailData
  const { orderIsDone, isQuotationMode } = orderFacts(head)
  const [service, orderStatus, rating, photos, parcels, laundry, acceptanceFormList, orderQuotation, matching] =
    await Promise.all([
      loadService(order.service_id),
      orderGetOrderStatus({ order_id: orderId }).then(listFrom),
      orderIsDone ? loadRating(orderId) : { orderScore: null, asksForNps: null },
      servicedStages.includes(order.process_id) ? loadServicePhotos(orderId, order) : noServicePhotos,
      loadParcels(head),
      loadLaundry(head),
      loadAcceptances(orderId),
      isQuotationMode ? orderQuotationLast({ orderId }).then(dataOf).catch(orElse(null)) : null,
      loadMatching(head),
      orderGetIntegrationOrderWriteoff({ OrderId: orderId }).catch(orElse(null)), // lets the back end book refunds
    ])
  if (orderIsDone && isJustRated(orderId)) useAppStore().setCheckIsNPSPopupOpen(false) // only once all of it has loaded
  return {
    ...head,
    ...service,
    ...rating,
    ...photos,
    ...parcels,
    ...laundry,
    orderStatus,
    acceptanceFormList,
    orderQuotation,
    matching,
  }
}

/**
 * Lets the back end book a payment that has arrived, and resolves to the order if that has changed it. `check` has been
 * sent already. Goods get their shipping date when they are paid, so without one, the payment is processed again.
 */
export async function bookPayment({ orderId, orderDetailData }: OrderHead, check: Promise<unknown>) {
  const { IsProductModeOrder, OrderShipment, PaymentStatus } = orderDetailData.CustomerOrders
  const lacksDate = IsProductModeOrder && !OrderShipment?.EstimatedShippingDate
  if (PaymentStatus.HasFullPayment && !PaymentStatus.CanPay && !lacksDate) return null
  await Promise.all([check, lacksDate && succeeded(productModeOrderRetryPaidEvent({ OrderId: orderId }))])
  const booked = await loadHead(orderId).catch(orElse(null))
  return booked && isSameContent(booked.orderDetailData, orderDetailData) ? null : booked
}
