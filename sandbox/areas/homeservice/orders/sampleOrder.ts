/*
 * Expands a short description of an order into a complete one and adds it to the world's orders.
 * Items, options and questions are given by name and looked up in the service's options. Each item
 * yields both a priced line and the matching request detail, so the order and its request agree.
 * Discounts are taken from the description as they stand, and only the subtotal and the final cost
 * are calculated. Times are counted back from now, which keeps the samples recent whenever the
 * data is built.
 */
import type { OrderRequest } from '../../../../src/backend/records/orderRequest.ts'
import type { Product } from '../../../../src/backend/records/services.ts'
import type { Sample } from '../../../area.ts'
import { isDone, ordersIn, supplierOf, type Order, type OrderLine } from '../../../world/orders.ts'
import { findService, type SampleService } from '../../../world/services.ts'
import { inDays } from '../../../world/time.ts'
import { dateText, findPerson, type World } from '../../../world/world.ts'
import { paymentOptionsOf } from '../serviceDetail.ts'
import { optionsOf } from '../serviceOptions.ts'

export interface OrderSample extends Partial<
  Pick<
    Order,
    | 'code'
    | 'coupon'
    | 'bonusUsed'
    | 'coinsUsed'
    | 'promotionDiscount'
    | 'photos'
    | 'isRead'
    | 'awaitsAnswer'
    | 'extraDue'
    | 'refundedAmount'
    | 'customerOrder'
    | 'detail'
  >
> {
  /** Unique among the sample orders, and below 48,000. */
  id: number
  member?: string
  service: number
  /** How many of each item, by its name in the service's options; of a product also by its SKU: "純棉毛巾/浴巾/米白". */
  items: Record<string, number>
  /** The chosen options by name, and the typed answers by question. */
  choices?: string[]
  answers?: Record<string, string>
  daysAgo?: number
  /** The stages up to the current one. The notes belong to the last. */
  stages?: number[]
  note?: string
  /** A payment type of the service; 0 for none. */
  payment?: number
  isPaid?: boolean
  request?: Partial<OrderRequest>
}

/**
 * Picture paths are left as they are, since there is no request here whose address they could be
 * completed with.
 */
const anyItem = (service: SampleService) => optionsOf(service, (path) => path)

/** The SKU whose options have these names. */
function findSku({ Variants, Skus }: Product, names: string[]) {
  // Names are matched across all variants at once, so their order in the item's key doesn't
  // matter.
  const options = Variants.flatMap(({ Options }) => Options).filter(({ Name }) => names.includes(Name))
  const ids = options.map(({ ProductVariantOptionId }) => ProductVariantOptionId)
  // Every option of the SKU must be among the named ones. For 浴巾 and 米白, a SKU with 浴巾 and another
  // colour fails on the colour. Without names, only a SKU that has no options can match.
  return Skus.find(({ VariantsAndOptions }) =>
    VariantsAndOptions.every(({ ProductVariantOptionId }) => ids.includes(ProductVariantOptionId)),
  )
}

function orderItem(service: SampleService, key: string, count: number) {
  // The first part of the key is the item's name and the rest are option names: "純棉毛巾/浴巾/米白" gives
  // 純棉毛巾 with 浴巾 and 米白. An item's own name therefore can't contain a slash.
  const [name = '', ...variant] = key.split('/')
  for (const { category_name: category, price_option } of anyItem(service)) {
    const item = price_option.find(({ price_name }) => price_name === name)
    if (!item) continue
    const { ProductInfo: product, price_id: priceId } = item
    // Stays empty for an item that is no product or whose options match no SKU. The line then
    // takes the item's own price, and the request detail has no product details.
    const sku = product && findSku(product, variant)
    const line: OrderLine = {
      priceId,
      category,
      name: variant.length ? `${name}（${variant.join('、')}）` : name,
      price: sku?.Price ?? item.price,
      count,
    }
    const chosen = product && sku && { ProductId: product.ProductId, Version: product.Version, Sku: skuRequest(sku) }
    return { line, detail: { price_id: priceId, price_count: count, ...(chosen && { ProductInfo: chosen }) } }
  }
  // Stops at a misspelt name, which would otherwise leave an order without that line and with too
  // low a cost.
  throw new Error(`${service.title} has no item ${name}`)
}

/**
 * The version numbers come after the spread, so they are 1 whatever the entry holds.
 */
const skuRequest = ({ SkuId, Version, VariantsAndOptions }: Product['Skus'][number]) => ({
  SkuId,
  Version,
  VariantsAndOptions: VariantsAndOptions.map((entry) => ({
    ...entry,
    ProductVariantVersion: 1,
    ProductVariantOptionVersion: 1,
  })),
})

const homes: Partial<Record<string, Pick<OrderRequest, 'post_id' | 'city' | 'area' | 'address'>>> = {
  yijun: { post_id: '220', city: '新北市', area: '板橋區', address: '文化路二段 88 號 12 樓之 3' },
}
/**
 * Used for every member without an entry in homes.
 */
const otherHome = { post_id: '106', city: '臺北市', area: '大安區', address: '和平東路二段 107 號 5 樓' }

/** Adds an order to the sample data, as if it had been placed and handled in the days before. */
export function addSampleOrder(world: World, sample: OrderSample) {
  const { id, member = 'yijun', items, daysAgo = 1, stages = [1], note = '', isPaid = false } = sample
  const service = findService(sample.service)
  const supplier = supplierOf(service)
  const person = findPerson(world, member)
  // setSeconds returns the time in milliseconds, so this is a number and not a Date.
  const createdAt = new Date(inDays(-daysAgo)).setSeconds(0, 0) // or the list's order would depend on milliseconds
  const ordered = Object.entries(items).map(([key, count]) => orderItem(service, key, count))
  const lines = ordered.map(({ line }) => line)
  const subtotal = lines.reduce((sum, { price, count }) => sum + price * count, 0)
  const { code = null, coupon = null, bonusUsed = 0, coinsUsed = 0, promotionDiscount = 0 } = sample
  // Nothing is checked against the ledger or the running promotions. Two items at 500 with a
  // promotion of 100 and a code worth 50 cost 850; discounts above the subtotal would give a
  // negative cost.
  const cost = subtotal - promotionDiscount - (code?.amount ?? 0) - (coupon?.amount ?? 0) - bonusUsed - coinsUsed
  // An explicit 0 survives the ?? and means no payment type, stored as null in the order. Leaving
  // it out picks the service's first type.
  const paymentTypeId = sample.payment ?? service.paymentTypes[0] ?? 0
  const categories = anyItem(service)
  const options = categories.flatMap(({ option }) => option)
  const stage = stages.at(-1) ?? 1
  // Divides the time since the order was placed into one part more than there are stages, so that
  // the last stage also lies in the past. Three stages of an order from 4 days ago are one day
  // apart: 4, 3 and 2 days ago.
  const pause = (Date.now() - createdAt) / (stages.length + 1)

  // The reservation of a finished order lies halfway between its placing and now, and that of any
  // other is three days ahead. A choice or question whose name isn't found gets the id 0 without
  // an error. The sample's own request fields come last and replace any of these values.
  const request: OrderRequest = {
    finalOrderData: null,
    service_id: service.id,
    note: '',
    referrer: '',
    channel: { channel_type_id: 1, other: '' },
    promotion_id_list: [],
    CreateOrderVersion: '4.20.2',
    IsContactPickUp: false,
    reservation: 1,
    reservation_datetime: dateText(inDays(isDone({ stage }) ? -daysAgo / 2 : 3)),
    details: ordered.map(({ detail }) => detail),
    optionDetails: (sample.choices ?? []).map((name) => ({
      option_id: options.find(({ option_name }) => option_name === name)?.option_id ?? 0,
    })),
    qaList: Object.entries(sample.answers ?? {}).map(([name, answer]) => ({
      category_id: categories.find(({ category_name }) => category_name === name)?.category_id ?? 0,
      answer,
    })),
    OrderSend: { ContactFlag: false },
    PaymentSetting: {
      HarvoInvoiceResponsibility: !service.hasSupplierInvoice,
      OrderPaymentOptions: paymentOptionsOf(service).map(({ PaymentTimingName: PaymentTiming, ...type }) => ({
        ...type,
        PaymentTiming,
        CustomerChooseThisPaymentType: type.PaymentTypeId === paymentTypeId,
      })),
    },
    DiscountCode: code?.code ?? '',
    name: person?.name,
    phone: person?.phone,
    ...(homes[member] ?? otherHome),
    mail: person?.email,
    InvoiceMark: 1,
    InvoiceCarrierType: 2,
    ...sample.request,
  }

  // The serial number is S, the characters 2 to 9 of the date text without hyphens, and the id, so
  // orders of the same day still differ. The note goes only to the last history entry, and a paid
  // order counts as paid at the moment it was placed.
  const order: Order = {
    id,
    sn: `S${dateText(createdAt).slice(2, 10).replaceAll('-', '')}${id}`,
    memberId: member,
    serviceId: service.id,
    serviceTypeId: service.type,
    supplierId: supplier.id,
    processMode: service.processMode,
    createdAt,
    request,
    lines,
    subtotal,
    promotionDiscount,
    code,
    coupon,
    bonusUsed,
    coinsUsed,
    cost,
    paymentTypeId: paymentTypeId || null,
    photos: sample.photos ?? [],
    stage,
    history: stages.map((stage, index) => ({
      stage,
      at: createdAt + index * pause,
      note: index === stages.length - 1 ? note : '',
    })),
    paymentRequest: null,
    paidAt: isPaid ? createdAt : null,
    extraDue: sample.extraDue,
    refundedAmount: sample.refundedAmount,
    isRead: sample.isRead,
    awaitsAnswer: sample.awaitsAnswer,
    isSample: true,
    customerOrder: sample.customerOrder,
    detail: sample.detail,
  }
  // The caller gets the same object that the list holds, so later changes to it show in the world.
  ordersIn(world).push(order)
  return order
}

/** The order pages of an area's samples. */
export const samplePages = (samples: (OrderSample & { title: string })[]) =>
  samples.map(({ id, title, member = 'yijun' }): Sample => ({
    title: `訂單詳情：${title}`,
    address: `/service/serviceOrderDetail/${id}`,
    as: member,
  }))
