/*
 * Places the order of a checkout and does what has to follow its creation: matching with a vendor,
 * the buyer's photos and a parcel's tracking number. createOrder fixes the amount, the payment
 * option and the card, lets send choose the endpoint, and returns the outcome as a PlacedOrder.
 * Once an order is known, a failed request of a later step becomes a value in that result and not
 * a rejection, since a rejection tells the caller that no order is known.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import type { SavedCard } from '@/backend/endpoints/account'
import { orderGetKTJOrderContactSummaryUserView } from '@/backend/endpoints/logistics'
import {
  orderSetOrder,
  orderSetOrderByGuestForApp,
  orderSetTCatSendOrder,
  orderUpdateOrderImg,
} from '@/backend/endpoints/orders'
import { orderSendJobOrderSendJobMatch } from '@/backend/endpoints/vendors'
import { dataOf, LostWrite } from '@/backend/http'
import type { CreatedOrder } from '@/backend/records/orders'
import { checkIsGuestMemberByPhone } from '@/backend/session/guestMember'
import type { MemberTokens } from '@/backend/session/membership'
import { completeSignIn } from '@/backend/session/signIn'
import { useAppStore } from '@/backend/store/appStore'
import { succeeded } from '@/device/platform'
import { markOfferOrdered } from '@/navigation/flows/pushedOffers'
import { reportAll } from '@/shell/reports'
import { orderSent } from '@/shell/router/screens'
import { chosenCoupon } from '../../discounts/couponData'
import { matchRequest, needsMatching } from '../../matching'
import { paymentTypes } from '../../payment/payment'
import { timeTypeOf } from '../../serviceRecord'
import type { Checkout } from '../checkoutState'
import { buildOrderRequest, guestOrderRequest, tCatOrderRequest } from './orderBodies'

type Order = CreatedOrder['orders']

/** An order that exists, with the buyer's choices as they were sent. A guest's sign-in changes the page afterwards. */
export interface PlacedOrder {
  order: Order
  amount: number
  /** Undefined for a consultation, and when no way of paying was offered. */
  paymentOption: Checkout['paymentSelectObject']
  card: SavedCard | null
  /** False if the order is free, is paid in person or is a consultation. */
  isPaidOnline: boolean
  matching: 'none' | 'started' | 'failed'
  /** The host hasn't confirmed the photos that the buyer chose. */
  lacksPhotos: boolean
}

/**
 * An answer without an order id leaves open whether the host created something. It is thrown as
 * LostWrite, so the buyer is told to check and isn't simply invited to try again.
 */
function orderOf(creation?: Partial<CreatedOrder> | null) {
  if (!creation?.orders?.order_id) throw new LostWrite('The answer has no order')
  return creation.orders
}

/** The order exists whether or not the sign-in works. */
async function signInGuest(tokens: MemberTokens, phone: string, serviceId: string, orderId: string) {
  const store = useAppStore()
  if (await succeeded(completeSignIn(tokens))) void checkIsGuestMemberByPhone(phone)
  // The clearing comes before orderSuccess is set, so that it can't wipe the result. It also drops
  // the proof of the phone number, which is good for one order.
  store.clearGeustPurchaseData()
  store.guestPurchase.orderSuccess = { status: true, serviceId, orderId }
  void $firebaseLogEvent('訪客訂購', `訂單成立_${serviceId}`)
}

async function send(checkout: Checkout) {
  if (checkout.isGuestPurchase) {
    const request = await guestOrderRequest(checkout)
    const { OrderCreation, LoginAppInfo } = dataOf(await orderSetOrderByGuestForApp(request))
    const order = orderOf(OrderCreation)
    // Taken from the request that was sent, because the store no longer holds the proof once
    // signInGuest has cleared it.
    const { Phone } = request.CreateGuestAccount
    await signInGuest(LoginAppInfo, Phone, String(checkout.serviceId), String(order.order_id))
    return order
  }
  const request = buildOrderRequest(checkout)
  const isTCat = checkout.carrier === 'TCatLogistic'
  return orderOf(dataOf(await (isTCat ? orderSetTCatSendOrder(tCatOrderRequest(request)) : orderSetOrder(request))))
}

async function matchOrderSendJob({ order_id, supplier_id }: Order, { introData, orderData, composition }: Checkout) {
  const request = matchRequest(order_id, supplier_id, {
    timeType: timeTypeOf(introData),
    slot: orderData.reservation,
    dayKind: orderData.weekdayReservation,
    date: composition.reservation_datetime,
    start: composition.order_reservation?.start_time,
    end: composition.order_reservation?.due_time,
  })
  await orderSendJobOrderSendJobMatch(request)
}

/**
 * Resolves to a word even if the request fails, so createOrder can wait for it together with the
 * photos without losing the order to a rejection.
 */
async function startMatching(order: Order, checkout: Checkout) {
  if (!needsMatching(order, timeTypeOf(checkout.introData))) return 'none'
  return matchOrderSendJob(order, checkout).then(
    () => 'started' as const,
    (error: unknown) => (error instanceof LostWrite ? 'none' : 'failed'), // without a response, the order shows it
  )
}

function logOrder({ introData }: Checkout, paymentName: string | undefined, ticketId: string) {
  const [serviceId, serviceTitle] = [String(introData.service_id), introData.service_title]
  // A missing payment name is left out together with its underscore: '成立訂單_信用卡_8_清洗' becomes
  // '成立訂單_8_清洗'.
  const label = ['成立訂單', paymentName, serviceId, serviceTitle].filter((part) => part !== undefined)
  void $firebaseLogEvent('訂單流程', label.join('_'))
  const types = { serviceMainType: String(introData.type_parent), serviceSubType: String(introData.type_id) }
  reportAll('setOrder', { serviceId, serviceTitle, ...types, ticketId })
}

/** Resolves to whether nothing is missing. */
async function attachPhotos({ order_id }: Order, { introData, orderTempData }: Checkout) {
  const Uris = orderTempData.updateOrderImg
  // Having nothing to send counts as complete, so lacksPhotos stays false for a service that takes
  // no photos.
  if (!introData.CanUploadImage || !Uris.length) return true
  return succeeded(orderUpdateOrderImg({ Order_id: order_id, Uris }))
}

/** Paying gets a parcel its tracking number; a free one has to ask for it. */
const handleKTJPackageTrackingNumber = ({ order_id, order_sn }: Order) =>
  succeeded(orderGetKTJOrderContactSummaryUserView({ orderId: order_id, orderSn: order_sn, pairLogistics: true }))

/** Sends the order and does what follows its creation. Rejects only if no order is known to exist. */
export async function createOrder(checkout: Checkout, selectedCard: SavedCard | null): Promise<PlacedOrder> {
  const { discounts } = checkout
  // A discount request that is still running could change the total, so the amount is read after
  // it has ended.
  await discounts.settled()
  const amount = checkout.discountPrice
  const paymentOption = checkout.isConsultationService ? undefined : checkout.paymentSelectObject
  const card = paymentOption?.PaymentTypeId === paymentTypes.card ? selectedCard : null
  const ticketId = String(chosenCoupon(discounts.serviceCouponData.ticket)?.Id ?? '')

  const order = await send(checkout)
  // Set only after send has resolved. A refused order leaves the button usable for another
  // attempt.
  checkout.canClick = false
  orderSent()

  logOrder(checkout, card ? '綁定信用卡' : paymentOption?.PaymentTypeName, ticketId)
  const [matching, hasPhotos] = await Promise.all([startMatching(order, checkout), attachPhotos(order, checkout)])
  if (checkout.carrier === 'KTJLogistic' && amount === 0) await handleKTJPackageTrackingNumber(order)
  markOfferOrdered(checkout.serviceId, 'push_success')
  // An order for 500 with the timing 'None' gives false, as does an order for 0 with any timing. A
  // timing such as 'AfterServiceCompleted' gives true.
  const isPaidOnline = amount > 0 && paymentOption !== undefined && paymentOption.PaymentTimingName !== 'None'
  return { order, amount, paymentOption, card, isPaidOnline, matching, lacksPhotos: !hasPhotos }
}
