/*
 * Describes sample orders for the states that an order's detail page can show, from unpaid to
 * cancelled, and adds them to a world. The constants at the top hold what several samples share;
 * each sample spreads them in and adds its own fields. The exported ids let other code recognise
 * the orders that behave differently from the rest. Dates made here are worked out once, when the
 * module loads, while daysAgo is passed on to addSampleOrder as a number.
 */
import { picturePath } from '../../../world/servicePictures.ts'
import { inDays, zonedText } from '../../../world/time.ts'
import { addSampleOrder, type OrderSample } from './sampleOrder.ts'
import { dateText, type World } from '../../../world/world.ts'

/**
 * Ids of payment types, as used in the payment field of the samples.
 */
const [transfer, cash] = [2, 4]
/**
 * Keeps the date part of the day and puts the hour behind it with a fixed +08:00 offset. The hour
 * has to include its minutes: dayOfVisit(-3, '14:00') is three days ago and ends in
 * T14:00:00+08:00. A negative number is a past visit.
 */
const dayOfVisit = (days: number, hour: string) => `${dateText(inDays(days)).slice(0, 10)}T${hour}:00+08:00`

/** These refuse to be cancelled, or cancel only some of their parcels. */
export const cancelRefusals = { byKTJ: 47_021, byTCat: 47_022, partly: 47_023, other: 47_024 }

/** Goods whose date isn't known yet, although they are paid. */
export const unconfirmedShipment = 47_011

/**
 * Spread into five samples. The spread is shallow, so they all refer to the same items object, and
 * changing it through one sample would change it for the others.
 */
const cleaning = { service: 101, items: { '4 小時全室清潔': 1 } }
/**
 * Leaves out the service, because the two samples that use it differ in their carrier: one takes
 * service 501, the other 502.
 */
const parcel = { items: { '90 公分以下': 1 }, isPaid: true }
/**
 * The shipping date lies four days back, which suits the delivered sample. The sample for store
 * pickup replaces it after the spread with a date two days ahead and keeps the carrier and the
 * tracking number.
 */
const sent = {
  EstimatedShippingDate: zonedText(inDays(-4)),
  LogisticsSupplierName: '黑貓宅急便',
  ShipmentSn: '907512340068',
  ShipmentTrackingUrl: 'https://www.t-cat.com.tw/inquire/trace.aspx',
}
/**
 * Recipients differ only in name and address. The sample with two of them also orders two parcels,
 * so that a cancellation can cover one and not the other.
 */
const recipient = (name: string, address: string) => ({ name, phone: '0922135790', post_id: '700', address })

/**
 * Each id has to be unique and below 48201, where bookOrder starts to number new orders. Amounts
 * within a sample have to agree, since they are written out by hand: 47002 orders 3 + 1 = 4 units,
 * so its promotion of 400 each makes 1600 in both promotionDiscount and total_discount. In 47010
 * the two changed items cost 500 and -500, so together they leave the total as it was. Where
 * stages are given, they start with 1, the stage that bookOrder gives a new order.
 */
export const detailSamples: (OrderSample & { title: string })[] = [
  {
    id: 47_001,
    title: '未付款，有選項與照片',
    service: 402,
    items: { 燈具安裝: 2 },
    payment: 1,
    daysAgo: 0.1,
    answers: { 備註: '客廳挑高約 3 公尺，請帶長梯。' },
    photos: [picturePath('bulb', 1), picturePath('bulb', 2)],
    request: { note: '請先打電話，門鈴壞了。', channel: { channel_type_id: 99, other: '瑜珈教室的朋友' } },
  },
  {
    id: 47_002,
    title: '各種優惠折抵',
    service: 201,
    items: { 分離式室內機: 3, 吊隱式室內機: 1 },
    isPaid: true,
    daysAgo: 2,
    stages: [1, 7],
    promotionDiscount: 1600,
    code: { code: 'HI100', amount: 100 },
    coupon: { id: 1, name: '冷氣清洗折 300', amount: 300 },
    bonusUsed: 120,
    coinsUsed: 80,
    request: { referrer: 'ZH1102D', InvoiceCarrierType: 3, carrier_id: '/YJ5.178' },
    customerOrder: { AuthorizationSupplierIds: [7101] },
    detail: {
      PromotionData: {
        detail_list: [{ quantity: 4, discount_amount: 400, total_discount: 1600, is_delete: false }],
      },
    },
  },
  {
    id: 47_003,
    title: '已完成，還沒看過',
    service: 201,
    items: { 分離式室內機: 1 },
    isPaid: true,
    daysAgo: 12,
    stages: [1, 7, 10, 2],
    note: '濾網已更換，建議每三個月清洗一次。',
    customerOrder: { ServiceFullScoreBonus: 30, ScheduleDateList: [dayOfVisit(-3, '14:00')] },
  },
  {
    id: 47_004,
    title: 'ATM 轉帳，公司統編',
    ...cleaning,
    payment: transfer,
    daysAgo: 0.5,
    request: {
      InvoiceCarrierType: 1,
      OrderTax: { id_number: '24536806', title: '青禾設計', post_id: '220', city: '新北市', area: '板橋區' },
    },
  },
  {
    id: 47_005,
    title: '現金付款，捐贈發票',
    service: 102,
    items: { 一字型廚房: 1, 抽油煙機拆洗: 1 },
    payment: cash,
    request: { InvoiceMark: 2, InvoiceCarrierType: 1, npoban: '05178' },
  },
  {
    id: 47_006,
    title: '不須付款',
    service: 402,
    items: { 燈具安裝: 1 },
    isPaid: true,
    customerOrder: { orgin_cost: 0, cost: 0 },
  },
  {
    id: 47_007,
    title: '自行取消，退款中',
    ...cleaning,
    daysAgo: 2,
    stages: [1, 3],
    isRead: true,
    refundedAmount: 2080,
    bonusUsed: 120,
  },
  {
    id: 47_008,
    title: '廠商取消',
    service: 103,
    items: { '家事服務 1 小時': 3 },
    daysAgo: 20,
    stages: [1, 6, 4],
    note: '颱風停班，已與您另約時間。',
  },
  {
    id: 47_009,
    title: '客戶已確認，紙本發票',
    ...cleaning,
    isPaid: true,
    daysAgo: 30,
    isRead: true,
    stages: [1, 7, 10, 9],
    request: { InvoiceMark: 3, InvoiceCarrierType: 1 },
    customerOrder: { ScheduleDateList: [dayOfVisit(-25, '09:00')] },
  },
  {
    id: 47_010,
    title: '服務中，多次到府，項目有異動',
    ...cleaning,
    isPaid: true,
    daysAgo: 8,
    stages: [1, 7, 10],
    customerOrder: {
      ScheduleDateList: [dayOfVisit(-1, '09:00'), dayOfVisit(6, '09:00'), dayOfVisit(13, '13:30')],
    },
    detail: {
      ServiceTask: { Id: 1 },
      CanUpdateOrders: null,
      CustomerOrderChecks: [
        {
          name: '張志豪',
          phone: '0912345679',
          tel: '02-29601234',
          mail: '',
          note: '改由先生在家等候。',
          post_id: '',
          city: '',
          area: '',
          address: '文化路二段 88 號 12 樓之 3',
          reservation_datetime: dayOfVisit(-1, '09:00'),
        },
      ],
      OrderQuotedPrices: [
        { category_name: '異動', price_name: '陽台清潔', price: 500, price_count: 1, ProductInfo: null },
        { category_name: '異動', price_name: '冰箱內部清潔', price: -500, price_count: 1, ProductInfo: null },
      ],
    },
  },
  {
    id: unconfirmedShipment,
    title: '商品：等待確認出貨日',
    service: 601,
    items: { '純棉毛巾組/浴巾/米白': 2, 天然洗衣皂: 3 },
    isPaid: true,
    stages: [1, 8],
  },
  {
    id: 47_012,
    title: '商品：已送達',
    service: 602,
    items: { 小家庭箱: 1 },
    isPaid: true,
    daysAgo: 7,
    stages: [1, 8, 10, 2],
    isRead: true,
    customerOrder: { OrderShipment: sent },
  },
  { id: 47_015, title: '商品：已確認出貨日', service: 602, items: { 分享箱: 1 }, isPaid: true, stages: [1, 8] },
  {
    id: 47_013,
    title: '超商取貨，供應商開立發票',
    service: 604,
    items: { 折疊收納箱: 1 },
    isPaid: true,
    customerOrder: { OrderShipment: { ...sent, EstimatedShippingDate: zonedText(inDays(2)) } },
  },
  {
    id: 47_014,
    title: '特約方案：使用中',
    service: 704,
    items: { 寵物美容套票: 1 },
    isPaid: true,
    daysAgo: 15,
    stages: [1, 2],
    isRead: true,
  },
  { id: cancelRefusals.byKTJ, title: '取消失敗：嘉里已派車', service: 501, ...parcel },
  { id: cancelRefusals.byTCat, title: '取消失敗：黑貓已派車', service: 502, ...parcel },
  {
    id: cancelRefusals.partly,
    title: '取消失敗：只取消部分包裹',
    service: 502,
    items: { '60 公分以下': 2 },
    isPaid: true,
    request: {
      order_contacts: [
        recipient('林志遠', '臺南市中西區府前路一段 90 號'),
        recipient('林淑惠', '臺南市東區東門路 12 號'),
      ],
    },
  },
  { id: cancelRefusals.other, title: '取消失敗：系統忙碌', ...cleaning, payment: cash },
]

/**
 * Adds the samples in the order of the list, which isn't strictly that of their ids: 47015 comes
 * before 47013.
 */
export const addDetailSamples = (world: World) => detailSamples.forEach((sample) => addSampleOrder(world, sample))
