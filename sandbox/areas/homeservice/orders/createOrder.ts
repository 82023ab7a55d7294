/*
 * Takes an order from a member, a T-Cat sender or a guest and books it. All three ways bring the
 * request into the same shape, then run checkOrder, priceOrder and bookOrder in that order.
 * Whatever can refuse an order has to happen before bookOrder, because that adds the order to the
 * world and spends the discounts with no way back. The guest way also creates the account, but
 * only after the price and the phone's proof have held.
 */
import type { OrderRequest, TCatOrderRequest } from '../../../../src/backend/records/orderRequest.ts'
import type { CreatedOrder } from '../../../../src/backend/records/orders.ts'
import { defineData } from '../../../area.ts'
import { Refusal, type Fields, type Request } from '../../../endpoint.ts'
import { isRecord, readFields } from '../../../fields.ts'
import { createAccount, genderOf } from '../../../hosts/accounts/signIn.ts'
import { invoiceSamples } from '../../../hosts/core/invoices.ts'
import { memberTokens } from '../../../session.ts'
import { bind } from '../../../world/devices.ts'
import { bookCoins } from '../../../world/enterpriseCoins.ts'
import { orderNote, spendCoupon, spendPoints } from '../../../world/memberLedger.ts'
import { ordersIn, supplierOf, type Order, type Pricing } from '../../../world/orders.ts'
import { isGuest } from '../../../world/people.ts'
import { serviceHistoryIn } from '../../../world/serviceHistory.ts'
import { findService } from '../../../world/services.ts'
import { dateText, findByPhone, findDevice, type World } from '../../../world/world.ts'
import { placeConsultation } from '../../chat/placeConsultation.ts'
import { coinsOfCode, redeemedIn } from './discountCodes.ts'
import { priceOrder } from './pricing.ts'

// prettier-ignore
const commonFields: Fields = {
  finalOrderData: 'record?', service_id: 'number', note: 'text?', referrer: 'text?', channel: 'record',
  CreateOrderVersion: 'text', IsContactPickUp: 'flag', OrderSend: 'record', optionDetails: 'list',
  name: 'text', phone: 'text', tel: 'text?', post_id: 'text?', city: 'text?', area: 'text?', address: 'text?',
  reservation: 'number?', reservation_datetime: 'text?', order_reservation: 'record?', ReservationWeekendId: 'number?',
  mail: 'text?', OrderTax: 'record?', InvoiceMark: 'number?', InvoiceCarrierType: 'number?', npoban: 'text?', carrier_id: 'text?',
  DiscountCode: 'text?', TicketInstanceId: 'number?', BonusUsed: 'number?', EnterPriseCoinUsed: 'number?',
  account_com_id: 'id?', service_com_id: 'id?', platform_consultation_id: 'number?', PaymentSetting: 'record',
}

/**
 * setOrder takes its values by these keys, and setGuestOrder reads the nested Order with them, so
 * a field that is missing here doesn't reach the order.
 */
export const orderFields: Fields = {
  ...commonFields,
  order_contacts: 'list?',
  promotion_id_list: 'list',
  details: 'list',
  qaList: 'list',
}

/**
 * Items and recipient arrive together in one list here; setTCatOrder moves them to where the other
 * orders have them.
 */
export const tCatOrderFields: Fields = { ...commonFields, OrderContactOrderDetails: 'list' }

export const guestOrderFields: Fields = {
  Order: 'record',
  'CreateGuestAccount.Phone': 'text',
  'CreateGuestAccount.VerificationCode': 'text',
  'CreateGuestAccount.Name': 'text',
  'CreateGuestAccount.Gender': 'text?',
  'CreateGuestAccount.Birthday': 'text?',
  'DeviceInfo.CommunityUserCode': 'text',
  'GuestDiscountInfo.EnterpriseCodes': 'list',
}

/** The error with which the next orders are refused, and how many of them. */
export const plannedFailureIn = defineData(() => ({ code: 0, times: 0 }))

/**
 * Only the sample values for failing invoices are refused. Other carriers and donation codes pass,
 * and so do missing ones.
 */
export function checkInvoice({ carrier_id, npoban }: Pick<OrderRequest, 'carrier_id' | 'npoban'>) {
  if (carrier_id === invoiceSamples.unknownBarcode) throw new Refusal(401003, '無效的手機條碼')
  if (carrier_id === invoiceSamples.uncheckedBarcode || npoban === invoiceSamples.failingDonation)
    throw new Refusal(500004, '財政部系統異常')
}

/** Everything about an order that has nothing to do with its amount. */
function checkOrder(world: World, order: OrderRequest) {
  const planned = plannedFailureIn(world)
  // Comes before the other checks, so even an incomplete order uses up a planned failure. With
  // times at 2, the next two orders are refused and the third goes on.
  if (planned.times > 0) {
    planned.times--
    throw new Refusal(planned.code, '訂單未成立')
  }
  const { isClosed, orderMode, contactMode, households } = findService(order.service_id)
  if (isClosed || orderMode === 2) throw new Refusal(400000, '這項服務目前無法訂購')
  // bookOrder searches this list without checking it again, so even a consultation needs it.
  if (!Array.isArray(order.PaymentSetting.OrderPaymentOptions)) throw new Refusal(400000, '缺少付款方式')
  // A consultation has neither items nor address, so the checks below would refuse it.
  if (orderMode === 3) return
  if (!order.details.length || !order.details.every(isRecord)) throw new Refusal(400000, '訂單沒有品項')
  if (!order.city || !order.area || !order.address) throw new Refusal(400000, '缺少服務地址')
  if (households && !order.service_com_id) throw new Refusal(400000, '缺少服務的社區')
  if (contactMode === 2 && !order.order_contacts?.length) throw new Refusal(400000, '缺少收件人')
  checkInvoice(order)
}

/** Takes the coupon, the points and the coins of a priced order out of the member's account. */
export function spendDiscounts(world: World, { memberId, serviceId, sn, coupon, bonusUsed, coinsUsed }: Order) {
  const { title } = findService(serviceId)
  if (coupon) spendCoupon(world, memberId, coupon.id, sn)
  if (bonusUsed) spendPoints(world, memberId, bonusUsed, `${title}折抵`, orderNote(sn))
  if (coinsUsed) bookCoins(world, memberId, -coinsUsed, `${title}折抵`, orderNote(sn))
}

/** Books a priced order and spends its discounts. Nothing may refuse it any more. */
function bookOrder(world: World, memberId: string, request: OrderRequest, pricing: Pricing): CreatedOrder {
  const service = findService(request.service_id)
  const supplier = supplierOf(service)
  const orders = ordersIn(world)
  // Counts up with the list: with 5 orders there, the new one is 48206. The ids stay unique only
  // as long as no order is removed from the list. The order's sn is an S, six digits of the date
  // and this id.
  const id = 48_201 + orders.length
  // Null is stored below if no way of paying is marked as chosen.
  const chosenPayment = request.PaymentSetting.OrderPaymentOptions.find((way) => way.CustomerChooseThisPaymentType)
  // The pricing is spread first, so the fields set here win over any of the same name.
  const order: Order = {
    ...pricing,
    id,
    sn: `S${dateText(Date.now()).slice(2, 10).replaceAll('-', '')}${id}`,
    memberId,
    serviceId: service.id,
    serviceTypeId: service.type,
    supplierId: supplier.id,
    processMode: service.processMode,
    createdAt: Date.now(),
    request,
    paymentTypeId: chosenPayment?.PaymentTypeId ?? null,
    photos: [],
    stage: 1,
    history: [{ stage: 1, at: Date.now(), note: '' }],
    paymentRequest: null,
    paidAt: null,
  }
  orders.push(order)

  spendDiscounts(world, order)
  const entry = { member: memberId, serviceId: service.id }
  // A consultation is placed in the chat under the order's id. Any other order goes into the
  // service history instead, never both.
  if (service.orderMode === 3) placeConsultation(world, entry, id, request)
  else serviceHistoryIn(world).earlierOrders.push(entry)

  return {
    orders: {
      order_id: id,
      order_sn: order.sn,
      service_id: service.id,
      ServiceTypeId: service.type,
      supplier_id: supplier.id,
      SupplierCompanyName: supplier.name,
      name: request.name ?? '',
      phone: request.phone ?? '',
      IsProductModeOrder: Boolean(service.isProduct),
      ServiceProcessMode: service.processMode ? { Mode: service.processMode } : null,
      OrderSend: { MultiContact: false, ContactFlag: request.OrderSend.ContactFlag },
    },
  }
}

/**
 * The member comes from the device, not from the request's fields. checkOrder runs before
 * priceOrder, so pricing gets an order that has passed the checks for its mode.
 */
function orderAsMember(request: Request, order: OrderRequest) {
  const { world, device } = request
  if (!device.member) throw new Refusal(403000, '請先登入會員')
  checkOrder(world, order)
  return bookOrder(world, device.member, order, priceOrder(request, { member: device.member }, order))
}

const isTCat = ({ service_id }: { service_id: number }) => findService(service_id).processMode === 'TCatLogistic'

export function setOrder(request: Request) {
  const order = request.values(...Object.keys(orderFields)) as unknown as OrderRequest
  // Both routes test the carrier, since each expects its items in a different place.
  if (isTCat(order)) throw new Refusal(400000, 'A T-Cat order goes to SetTCatSendOrder')
  return orderAsMember(request, order)
}

export function setTCatOrder(request: Request) {
  const sent = request.values(...Object.keys(tCatOrderFields)) as unknown as TCatOrderRequest
  const { OrderContactOrderDetails, ...order } = sent
  // The first parcel supplies the recipient and the items. Both are tested here, before they are
  // moved, because an empty list leaves parcel undefined.
  const [parcel] = OrderContactOrderDetails
  if (!isTCat(order)) throw new Refusal(400000, 'This is not a T-Cat service')
  if (!parcel?.OrderContact || !Array.isArray(parcel.OrderDetails)) throw new Refusal(400000, '缺少收件人或品項')
  const moved = { order_contacts: [parcel.OrderContact], details: parcel.OrderDetails }
  // The T-Cat fields contain no promotions or questions, so empty lists fill those places for the
  // code shared with other orders.
  return orderAsMember(request, { ...order, ...moved, promotion_id_list: [], qaList: [] })
}

function guestProfile({ text }: Request) {
  const birthday = text('CreateGuestAccount.Birthday')
  const gender = genderOf(text('CreateGuestAccount.Gender'))
  // An empty birthday adds no field at all, rather than an empty one.
  return { name: text('CreateGuestAccount.Name'), gender, ...(birthday && { birthday }) }
}

/** Creates a member without a password for the verified phone. A refused order leaves the proof valid. */
export function setGuestOrder(request: Request) {
  const { world, codes, tokens, text, value } = request
  // The request names its device by a token in the body. A token that doesn't check out gives no
  // device and ends here.
  const device = findDevice(world, tokens.check('device', text('DeviceInfo.CommunityUserCode'))?.device)
  if (!device) throw new Refusal(400000, 'The CommunityUserCode is not a device token')
  const order = readFields(orderFields, value('Order') as Record<string, unknown>, 'Order') as unknown as OrderRequest
  const phone = text('CreateGuestAccount.Phone')
  const known = findByPhone(world, phone)
  // A guest who ordered before with this phone may order again and keeps the same account; a full
  // member has to sign in.
  if (known && !isGuest(known)) throw new Refusal(403006, '這個手機號碼已經是會員，請先登入')

  checkOrder(world, order)
  const sentCodes = value('GuestDiscountInfo.EnterpriseCodes') as string[]
  // A code sent twice counts once, both in the sum of coins and in the list of redeemed codes.
  const enterpriseCodes = [...new Set(sentCodes)]
  const guestCoins = enterpriseCodes.reduce((sum, code) => sum + coinsOfCode(world, code), 0)
  // There may be no account yet, so the price is worked out from the coins that the codes will
  // bring.
  const pricing = priceOrder(request, { guestCoins }, order)
  // Redeemed last among the checks, so that a refusal above doesn't use up the verification code.
  // The phone it was issued for has to be the one in the request.
  if (codes.redeem('訪客訂購', text('CreateGuestAccount.VerificationCode')) !== phone)
    throw new Refusal(400000, '手機驗證已失效，請重新驗證')

  // The sent name, gender and birthday are used only for a new account; a known guest's profile
  // isn't changed here.
  const person = known ?? createAccount(request, phone, guestProfile(request))
  bind(device, person)
  redeemedIn(world).push(...enterpriseCodes.map((code) => ({ code, member: person.id })))
  // The coins have to be in the account before bookOrder below, which takes out those that the
  // order uses.
  if (guestCoins) bookCoins(world, person.id, guestCoins, '企業點數序號')
  return {
    OrderCreation: bookOrder(world, person.id, order, pricing),
    LoginAppInfo: memberTokens(request, device, person),
  }
}
