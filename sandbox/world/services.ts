/*
 * Builds the whole catalogue as one array when the module loads and looks entries up in it by id.
 * Each row passes through `service`, which splits a packed text into summary and selling points,
 * works out usual values and lets the row's own particulars replace them. The numbers in a row
 * point to `serviceCategories` and to the keys of `serviceTypes`. `findService` hands out the
 * entries themselves, so a change made to one is seen by every later reader.
 */
import { Refusal } from '../endpoint.ts'
import { blankGift, pointsGift, unknownGift, winBackGift } from './gifts.ts'
import type { Drawing } from './servicePictures.ts'

/** A home service or product, as the catalogue, the checkout and the orders see it. */
export interface SampleService {
  /**
   * Must be unique: `findService` returns the first match, so a second row with the same id would
   * never be found. It also feeds the usual `orders` and `ratings` in `service`, so a new id
   * changes those numbers wherever the row doesn't set them.
   */
  id: number
  title: string
  summary: string
  /** Three selling points. */
  points: string[]
  /** The ids of its main category and of its sub-type. */
  category: number
  /**
   * Tied to the keys of `serviceTypes`, so a row whose type has no name and icon there doesn't
   * compile. `category` is a plain number and has no such check.
   */
  type: keyof typeof serviceTypes
  drawing: Drawing
  /** The lowest price, or a text to show instead. */
  price: number | string
  /** 1 to 10: what is chosen on the booking page. 9 has no booking page. */
  timeType: number
  /** Can be booked for today. Other services need two days' notice. */
  isSameDay?: boolean
  /** 1 booking, 2 a web page elsewhere, 3 consultation with a vendor */
  orderMode: 1 | 2 | 3
  /** 1 the buyer only, 2 and 3 a recipient */
  contactMode: 1 | 2 | 3
  /** Set for a service that comes to a household. Without `only` it covers the northern cities. */
  households?: { only?: string[] }
  /**
   * The category doesn't tell the mode: 301, 302 and 303 are all in category 5, with two different
   * modes and none.
   */
  processMode?:
    | 'Laundry'
    | 'LaundryNoConcatSystem'
    | 'KTJLogistic'
    | 'TCatLogistic'
    | 'FamiLogistic'
    | 'AppointedStore'
    | 'SerialNumberProduct'
  /** Where it leads instead of an order; a path is one on the sandbox. */
  redirection?: string
  /**
   * A row's own list replaces the usual 1, 2 and 4 as a whole, so it has to repeat those that it
   * keeps, as 101 does.
   */
  paymentTypes: number[]
  /** Its card payment is due at a time that the app doesn't know. */
  isChargedAfterwards?: boolean
  /**
   * Can lie above `price`: service 102 starts at 2400 and has 3000 here, so its lowest price alone
   * doesn't reach the minimum.
   */
  minimumSpend?: number
  /** Shown beside the choice of a time. */
  timeNote?: string
  /** Somebody phones within this many working days. */
  responseDays?: number
  /** Set if the buyer can attach photos. */
  photos?: { note: string; isRequired?: boolean }
  /** Set if the courier can meet the buyer to pick the items up. */
  pickupFee?: 'paid' | 'free'
  hasSupplierInvoice?: boolean
  /**
   * Zero is a value of its own, as in 102. A row that leaves this out gets 180 to 1079, worked out
   * from its id.
   */
  orders: number
  ratings: number
  /** Set if a leaving user is offered help. */
  winBack?: { gift?: string }
  hasPromotion?: boolean
  hasConsultation?: boolean
  hasReferralOffer?: boolean
  /**
   * A text in `price` doesn't imply this: 401 has both, while 403 and 702 show a text and leave it
   * unset.
   */
  isQuotation?: boolean
  /**
   * Not to be read from the category: 605 is in category 199 like the products, but doesn't set
   * this.
   */
  isProduct?: boolean
  /**
   * `findService` looks neither at this nor at `isHiddenInApp`: it still returns the closed 404
   * and the hidden 603 and 605. Code that must keep them out has to test the flags itself.
   */
  isClosed?: boolean
  isHiddenInApp?: boolean
}

/**
 * The ids aren't in ascending order, so sorting by id would rearrange the groups. They are
 * numbered apart from the types: 227 is a category here and a type below, and service 202 has it
 * as both. `banner` can be missing, as for 6.
 */
export const serviceCategories: { id: number; name: string; banner?: Drawing }[] = [
  { id: 1, name: '居家清潔', banner: 'cleaning' },
  { id: 227, name: '家電清洗', banner: 'aircon' },
  { id: 5, name: '洗衣送洗', banner: 'laundry' },
  { id: 4, name: '水電修繕', banner: 'faucet' },
  { id: 110, name: '寄件服務', banner: 'truck' },
  { id: 199, name: '生活選物', banner: 'fruit' },
  { id: 6, name: '生活幫手' },
]

/**
 * JavaScript lists integer keys in ascending order, however they are written, so a loop over this
 * object starts with 111 and ends with 244. Code that needs another order must bring its own.
 */
export const serviceTypes = {
  130: { name: '居家清潔', icon: 'clean' },
  131: { name: '廚房清潔', icon: 'clean' },
  132: { name: '除蟎', icon: 'clean' },
  158: { name: '冷氣清洗', icon: 'air-conditioner' },
  227: { name: '洗衣機清洗', icon: 'laundry' },
  244: { name: '家電加值', icon: 'shield' },
  150: { name: '衣物送洗', icon: 'laundry' },
  140: { name: '水電', icon: 'repair' },
  141: { name: '油漆', icon: 'repair' },
  142: { name: '淨水', icon: 'repair' },
  111: { name: '寄件', icon: 'delivery' },
  190: { name: '家用織品', icon: 'shopping' },
  191: { name: '產地直送', icon: 'shopping' },
  192: { name: '植栽', icon: 'shopping' },
  160: { name: '寵物', icon: 'pet' },
  161: { name: '交通', icon: 'car' },
  162: { name: '講座', icon: 'star' },
}

/**
 * Each row must give the four picked fields, for which `service` has no usual value. It may give
 * any other field too, and that then wins.
 */
type Particulars = Pick<SampleService, 'category' | 'type' | 'drawing' | 'price'> & Partial<SampleService>

/** `about` is the summary and the selling points, separated by "｜". */
function service(id: number, title: string, about: string, particulars: Particulars): SampleService {
  // The first part becomes the summary and the rest the points: "A｜B｜C" gives "A" and two points.
  // The separator is the full-width bar; with an ASCII one, the whole text would end up in the
  // summary and `points` would be empty.
  const [summary = '', ...points] = about.split('｜')
  // Derived from the id, not drawn at random, so the numbers stay the same at every start. For
  // 103: 103 * 37 = 3811, the remainder by 900 is 211, and 180 more make 391 orders. `as const`
  // keeps each 1 a literal, which the unions of `orderMode` and `contactMode` require.
  const usual = { timeType: 9, orderMode: 1, contactMode: 1, orders: 180 + ((id * 37) % 900) } as const
  // The particulars are spread last so that they win, zeros included: 102 keeps its 0 ratings
  // instead of the 3 to 9 that the id would give. The list of payment types is new in each call,
  // so rows that rely on it don't share one.
  return { id, title, summary, points, ...usual, ratings: 3 + (id % 7), paymentTypes: [1, 2, 4], ...particulars }
}

/**
 * The single entry in `only` of service 301. Services 302, 501 and 502 have an empty object
 * instead, which still counts as set when `households` is tested for truth.
 */
const qingchuan = '18030501'
/**
 * The rows that name this share one array, so adding to the `paymentTypes` of one such service
 * would change them all. Copy it before changing it.
 */
const online = [1, 5, 7]

// prettier-ignore
export const services: SampleService[] = [
  service(101, '居家清潔', '把家整理回喜歡的樣子，時數自己選｜管家皆通過 40 小時培訓與良民證審核｜自備全套工具與中性清潔劑｜不滿意，48 小時內免費補做',
    { category: 1, type: 130, drawing: 'cleaning', price: 1680, timeType: 1, orders: 12_860, ratings: 23, paymentTypes: [1, 2, 4, 5, 7], hasConsultation: true, hasReferralOffer: true, winBack: { gift: winBackGift } }),
  service(102, '廚房深層清潔', '爐台、油煙機的陳年油垢一次帶走｜高溫蒸氣除油，不留刺鼻氣味｜油煙機濾網與集油盒拆洗｜施作前鋪設防護墊',
    { category: 1, type: 131, drawing: 'kitchen', price: 2400, timeType: 2, orders: 0, ratings: 0, minimumSpend: 3000, paymentTypes: [1, 2, 4, 8], responseDays: 1, winBack: {} }),
  service(103, '鐘點家事服務', '洗碗、摺衣、拖地，時數自己決定｜依您列的清單安排順序｜可指定同一位管家｜以小時計費，不收車馬費',
    { category: 1, type: 130, drawing: 'towels', price: 500, timeType: 4, timeNote: '請依選購的時數，選擇結束時間。', winBack: { gift: pointsGift } }),
  service(104, '床墊除蟎', '深層拍打吸塵，過敏兒也能好好睡｜醫療級 HEPA 過濾設備｜全程不用藥劑，做完就能躺｜附贈兩顆枕頭除蟎',
    { category: 1, type: 132, drawing: 'mattress', price: 1500, timeType: 10, winBack: { gift: pointsGift } }),
  service(201, '分離式冷氣清洗', '拆殼深洗，吹出來的風沒有霉味｜持證技師到府，一台約 60 分鐘｜風鼓、鰭片與排水盤高壓沖洗｜完工後 30 天漏水保固',
    { category: 227, type: 158, drawing: 'aircon', price: 2200, timeType: 3, orders: 9432, ratings: 12, paymentTypes: [1, 2, 4, 7], responseDays: 2, hasPromotion: true, hasConsultation: true, hasReferralOffer: true, winBack: { gift: winBackGift }, photos: { note: '拍下室內機與周圍空間，技師能先備好工具。' } }),
  service(202, '洗衣機清洗', '內槽整顆拆出來洗，看得見的乾淨｜直立式、滾筒式都能洗｜清洗前後拍照對照｜完工後 30 天保固',
    { category: 227, type: 227, drawing: 'washer', price: 1600, timeType: 5, ratings: 5 }),
  service(203, '家電延長保固', '原廠保固到期後，再多三年安心｜冷氣、冰箱、洗衣機皆可投保｜到府檢修不另收費｜線上投保，隔日生效',
    { category: 227, type: 244, drawing: 'aircon', price: '依機型報價', orderMode: 2, ratings: 0, redirection: '/hosts/partner-shop/warranty' }),
  service(204, '舊家電回收', '大型家電到府搬走，不必自己扛｜合法清運，開立回收證明｜無電梯也能服務｜汰舊換新可申請補助',
    { category: 227, type: 244, drawing: 'truck', price: '免費估價', orderMode: 2, ratings: 0, redirection: '/hosts/forms/recycling' }),
  service(301, '衣物送洗', '放管理室就好，三天後乾淨送回｜每件衣物拍照建檔｜依洗標分開水洗、乾洗｜整燙後掛袋送回',
    { category: 5, type: 150, drawing: 'laundry', price: 120, timeType: 2, processMode: 'Laundry', paymentTypes: online, households: { only: [qingchuan] }, pickupFee: 'paid' }),
  service(302, '棉被送洗', '換季前洗好烘透，蓬鬆收進櫃子｜一被一槽，不與他人混洗｜羽絨被低溫烘乾｜附透氣收納袋',
    { category: 5, type: 150, drawing: 'mattress', price: 450, timeType: 2, processMode: 'LaundryNoConcatSystem', paymentTypes: online, households: {}, pickupFee: 'free' }),
  service(303, '鞋包清潔', '球鞋、皮包到府收送｜依材質手工清潔｜除臭與防潑水處理｜七個工作天送回',
    { category: 5, type: 150, drawing: 'laundry', price: 380, timeType: 2, paymentTypes: online, pickupFee: 'paid' }),
  service(401, '水電修繕', '漏水、跳電、馬桶不通，先報價再施工｜甲級證照師傅到府｜同意報價才動工｜施工項目保固 90 天',
    { category: 4, type: 140, drawing: 'faucet', price: '現場報價', timeType: 6, paymentTypes: [1, 4], responseDays: 1, isQuotation: true, hasPromotion: true, hasConsultation: true, photos: { note: '拍下故障的位置，報價會更準確。' } }),
  service(402, '燈具安裝', '吸頂燈、吊燈、軌道燈都能裝｜自備燈具也歡迎｜免費帶走舊燈具｜安裝後檢查線路',
    { category: 4, type: 140, drawing: 'bulb', price: 600, timeType: 7, isSameDay: true, photos: { note: '請拍下天花板的出線孔，以及要安裝的燈具。', isRequired: true } }),
  service(403, '室內油漆諮詢', '先聊聊想法，再安排免費丈量｜提供色卡與配色建議｜使用綠建材標章塗料｜報價逐項列明',
    { category: 4, type: 141, drawing: 'paint', price: '免費諮詢', orderMode: 3 }),
  service(404, '淨水器濾心更換', '到期提醒，到府更換｜適用常見廚下型機種｜更換後檢測水質｜舊濾心代為回收',
    { category: 4, type: 142, drawing: 'filter', price: 990, timeType: 1, isClosed: true }),
  service(501, '嘉里快遞寄件', '包裹放管理室，不用跑超商｜線上付款，免填託運單｜本島最快隔日送達｜訂單頁隨時查貨態',
    { category: 110, type: 111, drawing: 'parcel', price: 130, contactMode: 2, processMode: 'KTJLogistic', paymentTypes: online, households: {} }),
  service(502, '黑貓宅急便寄件', '選好收件日，司機到社區取件｜線上付款，免填託運單｜可寄離島｜訂單頁隨時查貨態',
    { category: 110, type: 111, drawing: 'truck', price: 130, timeType: 2, contactMode: 2, processMode: 'TCatLogistic', paymentTypes: online, households: {}, hasPromotion: true }),
  service(601, '純棉毛巾組', '雲林織造，越洗越柔軟｜100% 精梳棉，無螢光劑｜多種顏色與尺寸｜七天鑑賞期',
    { category: 199, type: 190, drawing: 'towels', price: 390, isProduct: true, paymentTypes: online, hasPromotion: true, hasReferralOffer: true, winBack: { gift: winBackGift } }),
  service(602, '當季水果箱', '小農清晨現採，直送到家｜每箱 4 至 5 種當季水果｜產銷履歷可追溯｜碰傷包退',
    { category: 199, type: 191, drawing: 'fruit', price: 680, timeType: 2, isProduct: true, paymentTypes: online }),
  service(603, '陽台香草盆栽', '迷迭香、薄荷、羅勒，隨手摘來入菜｜附陶盆與照顧卡｜半日照也能種｜到貨七天內枯萎補寄',
    { category: 199, type: 192, drawing: 'plant', price: 280, contactMode: 3, isProduct: true, paymentTypes: online, isHiddenInApp: true, hasSupplierInvoice: true, winBack: { gift: blankGift } }),
  service(604, '折疊收納箱', '不用時收成一片，超商取貨｜可堆疊，前開式門片｜單箱耐重 20 公斤｜七天鑑賞期',
    { category: 199, type: 190, drawing: 'boxes', price: 320, isProduct: true, processMode: 'FamiLogistic', paymentTypes: [1, 3] }),
  service(605, '當季水果電子券', '收到序號就能兌換，送禮也方便｜全臺合作果行皆可使用｜一組序號兌換一箱｜半年內有效',
    { category: 199, type: 191, drawing: 'fruit', price: 600, processMode: 'SerialNumberProduct', paymentTypes: online, responseDays: 3, isHiddenInApp: true }),
  service(701, '寵物到府陪伴', '出門在外，毛孩有人餵、有人陪｜保母皆受過寵物急救訓練｜每次回傳照片與紀錄｜首次服務前免費見面',
    { category: 6, type: 160, drawing: 'pet', price: 450, timeType: 8, isSameDay: true, isChargedAfterwards: true, winBack: { gift: unknownGift } }),
  service(702, '社區叫車', '車子直接開到社區門口｜自動帶入社區地址｜可預約機場接送｜照表收費',
    { category: 6, type: 161, drawing: 'car', price: '照表收費', orderMode: 2, redirection: '/hosts/taxi/' }),
  service(703, '收納講座報名', '整理師帶你 90 分鐘搞定衣櫃｜在社區交誼廳舉辦｜現場示範摺衣與分類｜住戶免費參加',
    { category: 6, type: 162, drawing: 'boxes', price: '住戶免費', orderMode: 2, ratings: 0, redirection: '/hosts/outside-forms/forms/d/e/lecture/viewform?entry.1001=' }),
  service(704, '寵物美容套票', '線上買票，到特約店家直接用｜洗澡、剪指甲、清耳朵｜半年內有效｜未使用可全額退費',
    { category: 6, type: 160, drawing: 'pet', price: 900, processMode: 'AppointedStore', paymentTypes: online }),
  service(705, '搬家估價', '填好物品清單，一個工作天內報價｜合法立案的搬家公司｜提供紙箱與包材｜簽約後不加價',
    { category: 6, type: 161, drawing: 'truck', price: '免費估價', orderMode: 2, ratings: 0, redirection: '/hosts/forms/moving' }),
  service(706, '陽台園藝社', '和鄰居交換種子與種植心得｜每月一次換盆聚會｜新手提問有人答｜住戶免費參加',
    { category: 6, type: 162, drawing: 'plant', price: '住戶免費', orderMode: 2, ratings: 0, redirection: '/hosts/content/#/v3news' }),
]

/**
 * Throws a refusal instead of returning undefined, so callers can use the result without a check.
 * The comparison is strict: an id that comes as text, such as "101" from a path, must be made a
 * number first or it matches nothing.
 */
export function findService(id: number) {
  const found = services.find((service) => service.id === id)
  if (!found) throw new Refusal(404000, '找不到這項服務')
  return found
}
