/*
 * Turns a stored order into the records that the order list and the order page expect. orderHead
 * builds the fields both share; orderSummary adds those of the list, while orderDetail puts
 * customerOrder, the order lines, the answers and the discounts together for the page. The order
 * of the spreads matters: values stored in order.customerOrder and order.detail come late and
 * replace the derived ones, which is how samples and other routes set special cases. Names of
 * services and options are looked up when the record is built, whereas prices and amounts come
 * from the order.
 */
import type { CustomerOrder, OrderDetail, OrderLine, OrderSummary } from '../../../../src/backend/records/orders.ts'
import type { Product } from '../../../../src/backend/records/services.ts'
import type { Request } from '../../../endpoint.ts'
import { amountToPay, isCancelled, isDone, supplierOf, type Order } from '../../../world/orders.ts'
import { findService } from '../../../world/services.ts'
import { zonedText } from '../../../world/time.ts'
import { dateText } from '../../../world/world.ts'
import { channels } from '../channels.ts'
import { optionsOf } from '../serviceOptions.ts'
import { ruleOf } from './discountCodes.ts'
import { orderPhotos } from './orderPhotos.ts'
import { subtotalOf } from './pricing.ts'

// The order pages' records, in the hosts' own fields.

const [newOrder, handled, arranged, waiting, inService] = [1, 6, 7, 8, 10]
/**
 * The paymentTypeId for which the order page shows the bank account, as long as the order is
 * neither paid nor cancelled.
 */
const transfer = 2

/**
 * Done and cancelled are tested first, so they win over whatever stage number the order has. A
 * stage without a name gives an empty string.
 */
function stageName(order: Order) {
  if (isDone(order)) return '已完成'
  if (isCancelled(order)) return '已取消'
  // The same stage means two things: a product waits to be shipped, while a service has been
  // quoted.
  if (order.stage === waiting) return findService(order.serviceId).isProduct ? '待出貨' : '已報價'
  return { [newOrder]: '訂單成立', [handled]: '處理中', [arranged]: '已安排', [inService]: '服務中' }[order.stage] ?? ''
}

/**
 * The first matching case wins, so the order of the checks is part of the result. Both flags are
 * false unless a case sets them, and one Id can go with different names: 1 is used for unpaid and
 * for an extra amount due.
 */
export function paymentStatus(order: Order) {
  const status = (Id: number, Name: string, { CanPay = false, HasFullPayment = false } = {}) => ({
    Id,
    Name,
    CanPay,
    HasFullPayment,
  })
  if (order.refundedAmount) return status(9, '退款中', { CanPay: !isCancelled(order) })
  // Has to come before the check of paidAt: an order that was paid and then became dearer still
  // has its paidAt, and would otherwise show as fully paid.
  if (order.extraDue) return status(1, '待補款', { CanPay: true })
  if (order.paidAt) return status(2, '已付款', { HasFullPayment: true })
  // An order that costs nothing counts as fully paid, with the same Id as a paid one, so nobody is
  // asked for a payment of 0.
  if (order.cost <= 0) return status(2, '不須付款', { HasFullPayment: true })
  // An order without a quotation is treated as if one had been accepted. With a quotation in any
  // other state the order is unpaid but can't be paid yet.
  return status(1, '未付款', { CanPay: !isCancelled(order) && (order.quotation?.state ?? 'accepted') === 'accepted' })
}

/** A product without variants has one entry with empty names. */
function variantsOf({ Variants, Skus }: Product, skuId: number) {
  const sku = Skus.find(({ SkuId }) => SkuId === skuId)
  // Covers both a SKU that isn't found and one without options; either way the caller gets one
  // entry to show.
  if (!sku?.VariantsAndOptions.length) return [{ ProductVariantName: '', ProductVariantOptionName: '' }]
  // The SKU holds only ids, so the names are looked up in the product's variants. A pair whose
  // variant or option isn't found drops out of the list.
  return sku.VariantsAndOptions.flatMap(({ ProductVariantId, ProductVariantOptionId }) => {
    const variant = Variants.find((each) => each.ProductVariantId === ProductVariantId)
    const option = variant?.Options.find((each) => each.ProductVariantOptionId === ProductVariantOptionId)
    return variant && option ? [{ ProductVariantName: variant.Name, ProductVariantOptionName: option.Name }] : []
  })
}

/**
 * Joins each stored line with the service's present price options. The price and count are those
 * of the order, so a later price change doesn't alter an old order.
 */
function orderLines({ serviceId, lines, request }: Order): OrderLine[] {
  // Flattens the categories into one list of price options, since a line is found by its priceId
  // alone. The callback leaves paths as they are.
  const items = optionsOf(findService(serviceId), (path) => path).flatMap(({ price_option }) => price_option)
  return lines.map(({ priceId, category, name, price, count }, index) => {
    // The item may be missing if the options have changed; the line then falls back to the name
    // stored with the order and has no ProductInfo.
    const item = items.find(({ price_id }) => price_id === priceId)
    const SkuId = request.details[index]?.ProductInfo?.Sku?.SkuId
    const product = item?.ProductInfo
    return {
      category_name: category,
      price_name: item?.price_name ?? name,
      price,
      price_count: count,
      ProductInfo: product && SkuId ? { Sku: { SkuId, VariantsAndOptions: variantsOf(product, SkuId) } } : null,
    }
  })
}

/**
 * Finds the words for the ids that the order request holds. Chosen options come out in the order
 * of the service's categories, not in the order of choosing. A question is left out if its answer
 * is empty or its category isn't found.
 */
function answersOf({ serviceId, request }: Order) {
  const categories = optionsOf(findService(serviceId), (path) => path)
  const chosen = request.optionDetails.map(({ option_id }) => option_id)
  return {
    CustomerOrderOptionDetails: categories.flatMap(({ category_name, option }) =>
      option
        .filter(({ option_id }) => chosen.includes(option_id))
        .map(({ option_name: od_name }) => ({ category_name, od_name })),
    ),
    CustomerOrderQAs: request.qaList.flatMap(({ category_id, answer }) =>
      categories
        .filter((category) => category.category_id === category_id && answer)
        .map(({ category_name }) => ({ category_name, answer })),
    ),
  }
}

/** The fields that the order list and the order page share. */
function orderHead(order: Order) {
  // The stored customerOrder holds only overrides, not a full record; it may be undefined, which
  // spreads to nothing.
  const { request, customerOrder } = order
  const service = findService(order.serviceId)
  // The service's category decides before the order's own mode. Without either, ServiceProcessMode
  // is left out of the record altogether and isn't sent as null.
  const mode = service.category === 227 ? 'Household' : order.processMode
  // customerOrder must stay the last spread. OrderShipment, for example, is null here until
  // retryPaidEvent stores one in customerOrder, which then replaces the null.
  return {
    order_id: order.id,
    order_sn: order.sn,
    service_id: service.id,
    service_title: service.title,
    process_id: order.stage,
    process_order: stageName(order),
    PaymentStatus: paymentStatus(order),
    ...(mode && { ServiceProcessMode: { Mode: mode } }),
    ServiceFullScoreBonus: null,
    cost: order.cost,
    post_id: request.post_id ?? '',
    city: request.city ?? '',
    area: request.area ?? '',
    address: request.address ?? '',
    reservation: request.reservation,
    reservation_datetime: request.reservation_datetime,
    order_reservation: request.order_reservation ?? null,
    IsProductModeOrder: Boolean(service.isProduct),
    OrderSend: service.processMode?.endsWith('Logistic')
      ? {
          MultiContact: (request.order_contacts?.length ?? 0) > 1,
          ContactFlag: request.OrderSend.ContactFlag,
          SendDays: request.OrderSend.SendDays ?? 1,
        }
      : null,
    OrderShipment: null,
    ...customerOrder,
  }
}

/**
 * Keeps the order of the history. Used for the status route as well as for OrderStatus in the
 * list.
 */
export const stagesOf = ({ history }: Order) =>
  history.map(({ stage, at, note }) => ({ process_id: stage, process_datetime: zonedText(at), note }))

/**
 * The quoted amount is given only while the order awaits an answer, and is null afterwards. A
 * missing rating gives a score of 0, and OrderHasFullScore depends on the rating's note, not on
 * the score. Of the contacts, only the names are passed on.
 */
export const orderSummary = (order: Order): OrderSummary => ({
  ...orderHead(order),
  IsQuotedPrice: Boolean(order.awaitsAnswer),
  QuotationAmount: order.awaitsAnswer && order.quotation ? subtotalOf(order.quotation.lines) : null,
  completed_order_is_read: Boolean(order.isRead),
  score: order.rating?.score ?? 0,
  OrderHasFullScore: Boolean(order.rating?.note),
  OrderServiceTime: null,
  CustomerOrderCheck: order.detail?.CustomerOrderChecks?.at(-1) ?? null,
  order_contacts: (order.request.order_contacts ?? []).map(({ name }) => ({ name })),
  OrderStatus: stagesOf(order),
})

/**
 * Choices that were not made become 0 or an empty string, so the fields are present in any case.
 * Only OrderTax is null when absent, and just its id_number is passed on.
 */
function invoiceOf({ request }: Order) {
  return {
    invoice_mark_id: request.InvoiceMark ?? 0,
    carrier_type_id: request.InvoiceCarrierType ?? 0,
    carrier_id: request.carrier_id ?? '',
    npoban: request.npoban ?? '',
    mail: request.mail ?? '',
    OrderTax: request.OrderTax ? { id_number: request.OrderTax.id_number } : null,
  }
}

/**
 * Each kind of discount is null if it wasn't used. Points count one to one as money: 30 points
 * used give a DiscountAmount of 30.
 */
function discountsOf(order: Order) {
  const { bonusUsed, coinsUsed, coupon } = order
  // Cancelling gives everything back. With 50 coins used, LeftAmount is 0 while the order stands
  // and 50 once it is cancelled; points and coupon are marked as disabled.
  const isReturned = isCancelled(order)
  return {
    BonusInfo: bonusUsed
      ? {
          UsedPoint: bonusUsed,
          DiscountAmount: bonusUsed,
          BonusHistory: [{ BonusPoint: bonusUsed, BonusAmount: bonusUsed, Disable: isReturned }],
        }
      : null,
    EnterpriseCoinInfo: coinsUsed ? { Amount: coinsUsed, LeftAmount: isReturned ? coinsUsed : 0 } : null,
    TicketInfo: coupon ? [{ Name: coupon.name, Discount: coupon.amount, IsDisable: isReturned }] : null,
  }
}

/** Its plan can't be activated. */
export const failedPlan = 45_507

/** When the plan of a partner store is valid; it starts with the payment. */
export function planPeriod({ id, processMode, paidAt }: Order, textOf = zonedText) {
  // No period for other modes, before the payment, or for the sample whose plan fails. Callers
  // have to handle null.
  if (processMode !== 'AppointedStore' || !paidAt || id === failedPlan) return null
  // The plan lasts 180 days of 86,400,000 ms each, counted from the moment of payment. textOf
  // decides the form of both ends: customerOrder passes dayText to get days without a time.
  return { Start: textOf(paidAt), Due: textOf(paidAt + 180 * 86_400_000) }
}

/**
 * Cuts the text down to its ten-character date and writes it with slashes in place of dashes.
 */
const dayText = (time: number) => dateText(time).slice(0, 10).replaceAll('-', '/')

/**
 * Builds the order page's main record: first the fields that only the page has, then those shared
 * with the list.
 */
function customerOrder(order: Order): CustomerOrder {
  const { request, subtotal, promotionDiscount, supplierId, serviceTypeId } = order
  const service = findService(order.serviceId)
  const { channel_type_id, other } = request.channel
  // The request holds all the payment options offered; the page gets just those that the customer
  // chose.
  const ways = request.PaymentSetting.OrderPaymentOptions.filter((way) => way.CustomerChooseThisPaymentType)
  // orderHead comes last, so an override in order.customerOrder also replaces the values set here:
  // the empty ScheduleDateList gives way to the visit that finishOrder stores. A contact's id is
  // the order's id times 10 plus its position, so the third contact of order 45009 is 450092.
  // parcels.area.ts divides by 10 to get back to the order, which works for positions 0 to 9; both
  // lists of contacts must use the same formula.
  return {
    order_datetime: zonedText(order.createdAt),
    SupplierCompanyName: supplierOf(service).name,
    has_LastRefundAmount: Boolean(order.refundedAmount),
    name: request.name ?? '',
    phone: request.phone ?? '',
    tel: request.tel ?? '',
    note: request.note,
    referrer: request.referrer,
    channel: { channel_type_id, channel_type_name: channels[channel_type_id] ?? '', channel_type_other: other },
    ServiceTypeId: serviceTypeId,
    supplier_id: supplierId,
    service_time_type_id: service.timeType,
    NegotiateMode: { Id: service.isQuotation ? 2 : 1 },
    PaymentSetting: { OrderPaymentOptions: ways },
    ATMPaymentBankInfo: {
      ShowATMInfo: order.paymentTypeId === transfer && !order.paidAt && !isCancelled(order),
      BankName: '晴川銀行（812）板橋分行',
      BankAccount: '20881000467321',
      BankAccountName: '德芙林生活股份有限公司',
    },
    orgin_cost: subtotal - promotionDiscount,
    ...invoiceOf(order),
    ...discountsOf(order),
    MatchStatus: null,
    ReservationWeekend: request.ReservationWeekendId ? { Id: request.ReservationWeekendId } : null,
    AuthorizationSupplierIds: [],
    ScheduleDateList: [],
    ScheduleServiceTime: [],
    Laundry: order.processMode === 'Laundry' ? { HadNoticedSupplier: false, ReceiveStartDateTime: '' } : null,
    AppointedStore: planPeriod(order, dayText),
    OrderContactSends: (request.order_contacts ?? []).map((_, index) => ({ OrderContactId: order.id * 10 + index })),
    order_contacts: (request.order_contacts ?? []).map(({ name, phone = '', tel = '', address }, index) => ({
      id: order.id * 10 + index,
      name,
      phone,
      tel,
      address,
    })),
    ...orderHead(order),
  }
}

function codeDetail(order: Order): OrderDetail['RecommendOfferOrCodeDiscountDetail'] {
  if (!order.code) return null
  // A rule gives either a fixed amount or a percentage, and the absent one becomes 0. A percentage
  // makes DiscountRuleId 2, otherwise it is 1. The discount actually granted is the amount stored
  // on the order and isn't worked out again.
  const { minimum, amount = 0, percent = 0 } = ruleOf(order.code.code)
  return {
    DetailData: {
      OrderDiscountAmount: order.code.amount,
      IsValid: !isCancelled(order),
      DiscountRuleId: percent ? 2 : 1,
      MinAmount: minimum,
      DiscountAmount: amount,
      DiscountPercent: percent,
    },
  }
}

/** The answer of GetOrderDetailsInfo. */
export function orderDetail(order: Order, { fileUrl }: Pick<Request, 'fileUrl'>): OrderDetail {
  // The buyer can change an order only in stages 1 and 6, before it is arranged. One flag covers
  // address, items, invoice and pictures.
  const canEdit = [newOrder, handled].includes(order.stage)
  const photos = orderPhotos(order, fileUrl)
  // order.detail is spread last, so a sample can replace whole sections, such as the empty
  // LogisticOrderServiceInfo by one with a tracking number. It replaces them entirely; nested
  // fields aren't merged.
  return {
    CustomerOrders: customerOrder(order),
    CustomerOrderChecks: [],
    CustomerOrderDetails: orderLines(order),
    ...answersOf(order),
    ServiceTask: null,
    Payment: { AmountToPay: amountToPay(order) },
    PromotionData: order.promotionTiers?.length ? { detail_list: order.promotionTiers } : null,
    RecommendOfferOrCodeDiscountDetail: codeDetail(order),
    LogisticOrderServiceInfo: order.processMode?.endsWith('Logistic')
      ? { TrackingNumber: '', ProgressDetailList: [] }
      : null,
    CanUpdateOrders: { Address: canEdit, Item: canEdit, Invoice: canEdit, Picture: canEdit },
    OrderQuotedPrices: [],
    OrderUploadPicture: photos.length ? { uris: photos.map(({ Uri }) => Uri), ImgInfo: photos } : null,
    ...order.detail,
  }
}
