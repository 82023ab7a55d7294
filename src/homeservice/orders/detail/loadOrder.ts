import { listOf } from '@/base/data'
import { isBeingBooked } from '@/backend/cache/sent'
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
import { dataOf, listFrom } from '@/backend/http'
import type { CustomerOrder } from '@/backend/records/orders'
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
import type { LoadedOrder, OrderRecords, RatingRecords } from './records'
import { t } from './texts'

/** For records that the page can do without. */
const orElse =
  <T>(value: T) =>
  () =>
    value

const hasShippingDate = ({ orderDetailData: { CustomerOrders: order } }: LoadedOrder) =>
  !order.IsProductModeOrder || Boolean(order.OrderShipment?.EstimatedShippingDate)

const isJustRated = (orderId: string) => String(useAppStore().checkIsNPSPopupOpen) === orderId

async function loadRating({ orderId }: LoadedOrder): Promise<RatingRecords> {
  await succeeded(orderUpdateOrderCompletedOrderIsRead({ OrderId: orderId }))
  const [orderScore] = await Promise.all([
    orderGetOrderScore({ order_id: orderId }).then((answer) => listFrom(answer).at(-1) ?? null),
    checkOrderIsQuotedAndUnread(),
  ])
  const photos = orderScore ? listFrom(await orderGetOrderScorePicture({ OrderScoreId: orderScore.score_id })) : []
  const asksForNps =
    isJustRated(orderId) && orderScore
      ? (await orderCheckOrderHasFullScoreAndRandomNPS({ OrderId: orderId })).Data === true
      : null
  const photoList = photos.sort((a, b) => Number(a.IsAfter) - Number(b.IsAfter))
  return { orderScore: orderScore && { ...orderScore, photoList }, asksForNps }
}

async function loadOffers({ introData: { service_id: ServiceId } }: LoadedOrder) {
  const offers = await recommendOfferGetRecommendOfferDataByServiceId({ ServiceId }).then(listFrom).catch(orElse([]))
  return {
    hasRecommendOffer: offers.length > 0,
    hasRecommendOfferBonus: offers.some(({ RecommendBonus }) => RecommendBonus > 0),
  }
}

const loadAcceptances = (OrderId: string) =>
  orderSendJobGetOrderAcceptanceByOrderId({ OrderId })
    .then((answer) => listFrom(answer).filter((acceptance) => listOf(acceptance.AcceptanceFormList).length))
    .catch(orElse([]))

/** What the host lists as paid so far, for `payOnce`. */
export const bookedFor = ({ cost, PaymentStatus: { CanPay, Name } }: CustomerOrder) => {
  if (!CanPay) return Infinity
  return Name === '待補款' ? cost : 0 // more is due since it was paid
}

/** For an order that comes without its payment status: it can be read, but not paid. */
const unknownPayment = { Id: 0, Name: '', CanPay: false, HasFullPayment: false }

async function loadBasis(orderId: string): Promise<LoadedOrder> {
  const detail = dataOf(await orderGetOrderDetailsInfo({ orderId }))
  const PaymentStatus = { ...unknownPayment, ...detail.CustomerOrders.PaymentStatus }
  const CustomerOrders = { ...detail.CustomerOrders, PaymentStatus }
  if (isBeingBooked(orderSubject(orderId), bookedFor(CustomerOrders)))
    Object.assign(PaymentStatus, { CanPay: false, Name: t('ServiceOrderDetail.PaymentBeingBooked') })
  const introData = await readService(CustomerOrders.service_id)
  if (!introData) throw new Error('The order has no service')
  return { orderId, orderDetailData: { ...detail, CustomerOrders }, introData }
}

/**
 * Reads an order with everything that belongs to it. Goods get their shipping date when they are paid; if it is
 * missing, `retryPaidEvent` lets the back end process the payment again.
 */
export async function loadOrder(orderId: string, retryPaidEvent: boolean): Promise<OrderRecords> {
  const order = await loadBasis(orderId)
  if (retryPaidEvent && !hasShippingDate(order)) {
    await succeeded(productModeOrderRetryPaidEvent({ OrderId: orderId }))
    return loadOrder(orderId, false)
  }
  const { CustomerOrders } = order.orderDetailData
  const facts = orderFacts(order)
  const [orderStatus, rating, photos, parcels, laundry, acceptanceFormList, orderQuotation, offers, matching] =
    await Promise.all([
      orderGetOrderStatus({ order_id: orderId }).then(listFrom),
      facts.orderIsDone ? loadRating(order) : { orderScore: null, asksForNps: null },
      servicedStages.includes(CustomerOrders.process_id) ? loadServicePhotos(orderId, CustomerOrders) : noServicePhotos,
      loadParcels(order),
      loadLaundry(order),
      loadAcceptances(orderId),
      facts.isQuotationMode ? orderQuotationLast({ orderId }).then(dataOf).catch(orElse(null)) : null,
      loadOffers(order),
      loadMatching(order),
      orderGetIntegrationOrderWriteoff({ OrderId: orderId }).catch(orElse(null)), // lets the back end book refunds
    ])
  if (facts.orderIsDone && isJustRated(orderId)) useAppStore().setCheckIsNPSPopupOpen(false) // only once all of it has loaded
  return {
    ...order,
    ...rating,
    ...photos,
    ...parcels,
    ...laundry,
    ...offers,
    orderStatus,
    acceptanceFormList,
    orderQuotation,
    matching,
  }
}
