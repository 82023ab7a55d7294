/*
 * Builds the order options, consultation questions and promotions of the sample services in the
 * shape of the backend's records. Options are written briefly in optionsById with the helpers
 * `items`, `one`, `several` and `note`; optionsOf then passes each category through categoryOf,
 * which adds ids, limits and picture addresses. Ids follow from the service's id and the position
 * in a list, so inserting or reordering changes the ids that come after. An item refers to its
 * promotion by number, which must exist in promotionsOf for the same service.
 */
import type {
  ConsultationQuestion,
  OptionCategory,
  PricedItem,
  Product,
  Promotion,
} from '../../../src/backend/records/services.ts'
import type { SampleService } from '../../world/services.ts'
import { picturePath } from '../../world/servicePictures.ts'
import { inDays } from '../../world/time.ts'
import { slashedDate } from './serviceCalendar.ts'

// What can be ordered from each sample service. A category's id extends its service's, and an entry's its category's.

type Drawing = Parameters<typeof picturePath>[0]

/**
 * What items and choices have in common. Without `about` the description is sent as an empty text,
 * and without `pictures` the list of images is empty.
 */
interface Entry {
  name: string
  about?: string
  /** A drawing, and how many pictures of it. */
  pictures?: [Drawing, 1 | 2 | 3]
}

interface SampleItem extends Entry {
  price: number
  /**
   * Limits this item alone. It is sent as 0 when absent, as for 單人床墊.
   */
  limit?: number
  /**
   * A PromotionId from promotionsOf, sent as a list of one. Items with the same number belong to
   * one promotion, as both machines of service 201 do with 21.
   */
  promotion?: number
  /**
   * Sent as null when absent. Its SKUs carry prices of their own, so keep them in step with
   * `price`: 純棉小方巾 has 450 in both places.
   */
  product?: Product
}

/**
 * `items` goes with the kind 'items', and `choices` with 'one' and 'several'. categoryOf sends an
 * empty list for whichever is missing, and a note has neither.
 */
export interface SampleCategory {
  name: string
  about?: string
  kind: 'items' | 'one' | 'several' | 'note'
  /**
   * Anything above 0 makes the category required. For a note that is the only effect, since
   * categoryOf sends its lowest limit as 0.
   */
  least?: number
  /**
   * Counts across the category: parcels allow 5 in all, but only 2 of the largest size through
   * that item's own `limit`. Sent as 0 when absent.
   */
  most?: number
  tips?: string
  items?: SampleItem[]
  choices?: Entry[]
}

/**
 * `more` is spread last. It is meant for limits and a description, but a name, kind or list in it
 * would replace the one given before.
 */
const items = (name: string, list: SampleItem[], more: Partial<SampleCategory> = {}): SampleCategory => ({
  name,
  kind: 'items',
  items: list,
  ...more,
})
/**
 * A bare string is short for an entry that has only a name, so both forms can stand in one list.
 */
const entries = (choices: (string | Entry)[]) => choices.map((name) => (typeof name === 'string' ? { name } : name))
/**
 * Choices are separate arguments, which leaves no place for limits, so a category made here is
 * never marked as required.
 */
const one = (name: string, ...choices: (string | Entry)[]): SampleCategory => ({
  name,
  kind: 'one',
  choices: entries(choices),
})
const several = (name: string, choices: (string | Entry)[], more: Partial<SampleCategory> = {}): SampleCategory => ({
  name,
  kind: 'several',
  choices: entries(choices),
  ...more,
})
/**
 * Pass 1 as `least` for a note that must be filled in.
 */
const note = (name: string, tips: string, least = 0): SampleCategory => ({ name, kind: 'note', tips, least })

/**
 * Even without variants a product has one SKU to order, with an empty list of options. Product 62
 * gets the SKU 620.
 */
const plainProduct = (ProductId: number, Price: number): Product => ({
  ProductId,
  Version: 1,
  VariantCount: 0,
  Variants: [],
  Skus: [{ SkuId: ProductId * 10, Price, Version: 1, VariantsAndOptions: [] }],
})

/** `skus` holds a price for each combination that exists, keyed by its options' names: "浴巾/米白". */
function variantProduct(
  ProductId: number,
  variants: Record<string, string[]>,
  skus: Record<string, number>,
  notes: Partial<Record<string, string>> = {},
): Product {
  // Ids gain a digit at each level. For product 61 the variants are 610 and 611, the sizes 6100
  // and 6101, and the colours 6110 to 6112.
  const Variants = Object.entries(variants).map(([Name, names], index) => {
    const ProductVariantId = ProductId * 10 + index
    const Options = names.map((Name, place) => ({
      ProductVariantOptionId: ProductVariantId * 10 + place,
      Name,
      Version: 1,
    }))
    return { ProductVariantId, Name, Version: 1, Options }
  })
  // SKU ids count up in the order of `skus`, from 610 to 614 for the towels; an eleventh would
  // take the first id of product 62. Options are looked up by name in all variants, so a name must
  // belong to one variant only, contain no slash and be spelled as in the key. A part of the key
  // that matches nothing is dropped without an error. A combination that isn't listed, such as
  // 浴巾/湖水綠, has no SKU.
  const Skus = Object.entries(skus).map(([combination, Price], index) => ({
    SkuId: ProductId * 10 + index,
    Price,
    Version: 1,
    VariantsAndOptions: Variants.flatMap(({ ProductVariantId, Options }) =>
      Options.filter(({ Name }) => combination.split('/').includes(Name)).map(({ ProductVariantOptionId, Name }) => ({
        ProductVariantId,
        ProductVariantOptionId,
        Note: notes[Name] ?? '',
      })),
    ),
  }))
  return { ProductId, Version: 1, VariantCount: Variants.length, Variants, Skus }
}

/**
 * The item in service 601 shows 390, the lowest of these prices, while the SKU that is chosen may
 * cost up to 690.
 */
const towel = variantProduct(
  61,
  { 尺寸: ['毛巾', '浴巾'], 顏色: ['米白', '霧灰', '湖水綠'] },
  { '毛巾/米白': 390, '毛巾/霧灰': 390, '毛巾/湖水綠': 420, '浴巾/米白': 690, '浴巾/霧灰': 690 },
  { 毛巾: '34 × 76 公分，三條一組', 浴巾: '70 × 140 公分，兩條一組' },
)

/**
 * Services 501 and 502 share this list. Their ids still differ, because optionsOf starts from the
 * service's id: the sizes are category 5011 in one and 5021 in the other.
 */
const parcelOptions = [
  items(
    '包裹尺寸',
    [
      { name: '60 公分以下', about: '約一個鞋盒的大小', price: 130, pictures: ['parcel', 1] },
      { name: '90 公分以下', about: '約一箱水果的大小', price: 170, pictures: ['parcel', 2] },
      { name: '120 公分以下', about: '約一個登機箱的大小', price: 210, limit: 2, pictures: ['boxes', 1] },
    ],
    { about: '長、寬、高的總和，每件限重 20 公斤，一次最多 5 件。', least: 1, most: 5 },
  ),
  note('給司機的話', '例如：內有玻璃，請輕放'),
]

/**
 * Keyed by the service's id; a service that isn't here gets the fallback in sampleOptions.
 * Position decides the ids: the second category of service 101 is 1012 and its first item 10121.
 * Adding at the end of a list keeps the existing ids as they are.
 */
const optionsById: Partial<Record<number, SampleCategory[]>> = {
  101: [
    items(
      '清潔方案',
      [
        { name: '3 小時小坪數', about: '適合 20 坪以下，一位清潔師', price: 1680, limit: 1, pictures: ['cleaning', 3] },
        {
          name: '4 小時全室清潔',
          about: '適合 20 至 35 坪，一位清潔師',
          price: 2200,
          limit: 1,
          pictures: ['cleaning', 1],
        },
      ],
      { least: 1, most: 1 },
    ),
    items('加購項目', [
      { name: '冰箱內部清潔', about: '請先取出冷凍食品', price: 400, limit: 2, pictures: ['kitchen', 1] },
      { name: '落地窗與紗窗', about: '以一組兩扇計價', price: 300, limit: 6 },
    ]),
    one('家中是否有寵物', '沒有', { name: '有貓或狗', about: '我們會安排不怕動物的清潔師', pictures: ['pet', 2] }),
    several('希望加強的區域', ['廚房', '浴室', '陽台', '臥室'], { about: '最多選兩項', most: 2 }),
    note('給清潔師的話', '例如：請先到管理室換證'),
  ],
  102: [
    items(
      '清潔範圍',
      [{ name: '一字型廚房', about: '檯面、爐具、櫥櫃外側與地板', price: 2400, limit: 1, pictures: ['kitchen', 2] }],
      { least: 1 },
    ),
    items('加購項目', [
      { name: '抽油煙機拆洗', price: 900, limit: 1 },
      { name: '烤箱內部清潔', price: 500, limit: 2 },
    ]),
  ],
  103: [
    items(
      '服務時數',
      [
        {
          name: '家事服務 1 小時',
          about: '洗衣、摺衣、洗碗與簡單打掃',
          price: 500,
          limit: 8,
          pictures: ['cleaning', 2],
        },
      ],
      { least: 1 },
    ),
    note('想請我們做的事', '例如：燙五件襯衫、整理玩具'),
  ],
  104: [
    items(
      '床墊尺寸',
      [
        { name: '單人床墊', price: 1500, pictures: ['mattress', 1] },
        { name: '雙人床墊', price: 1900, pictures: ['mattress', 2] },
      ],
      { least: 1 },
    ),
  ],
  201: [
    items(
      '清洗機型',
      [
        {
          name: '分離式室內機',
          about: '拆洗濾網、風鼓與鰭片，約 60 分鐘',
          price: 2200,
          limit: 5,
          promotion: 21,
          pictures: ['aircon', 3],
        },
        {
          name: '吊隱式室內機',
          about: '天花板需有維修孔',
          price: 3200,
          limit: 3,
          promotion: 21,
          pictures: ['aircon', 1],
        },
      ],
      { least: 1, most: 6 },
    ),
    items('加購項目', [{ name: '室外機清洗', about: '限有安全站立空間的位置', price: 600, limit: 5 }]),
    one('冷氣使用年數', '5 年以內', '5 至 10 年', '超過 10 年'),
    note('冷氣品牌與狀況', '例如：開機有霉味、會滴水'),
  ],
  202: [
    items(
      '洗衣機類型',
      [
        { name: '直立式洗衣機', price: 1600, limit: 2, pictures: ['washer', 1] },
        { name: '滾筒式洗衣機', about: '機身四周需有 30 公分空間', price: 3600, limit: 2, pictures: ['washer', 2] },
      ],
      { least: 1 },
    ),
  ],
  301: [
    items(
      '送洗衣物',
      [
        { name: '襯衫', about: '水洗加整燙', price: 120, pictures: ['laundry', 1] },
        { name: '西裝外套', about: '乾洗', price: 280 },
        { name: '羽絨外套', price: 450 },
      ],
      { least: 1 },
    ),
    one('送回方式', '吊掛', '摺疊'),
  ],
  401: [
    items(
      '到府估價',
      [
        {
          name: '到府檢測',
          about: '師傅檢查後報價，同意才施工',
          price: 300,
          limit: 1,
          promotion: 41,
          pictures: ['faucet', 2],
        },
      ],
      { least: 1 },
    ),
    several('需要修繕的項目', ['水龍頭漏水', '馬桶不通', '插座或開關', '跳電'], { least: 1 }),
    note('狀況說明', '例如：廚房水槽下方滴水，約一週了', 1),
  ],
  403: [
    one('粉刷範圍', '單一房間', '客廳與餐廳', '全室'),
    several('牆面狀況', ['有壁癌', '有裂縫', '貼有壁紙']),
    note('想問師傅的事', '例如：有小孩，想用低氣味的漆', 1),
  ],
  501: parcelOptions,
  502: parcelOptions,
  601: [
    items(
      '毛巾與浴巾',
      [
        {
          name: '純棉毛巾組',
          about: '雲林織造的長纖純棉，吸水快，不易掉棉絮。',
          price: 390,
          limit: 5,
          promotion: 61,
          product: towel,
          pictures: ['towels', 3],
        },
        {
          name: '純棉小方巾',
          about: '30 × 30 公分，五條一組',
          price: 450,
          promotion: 61,
          product: plainProduct(62, 450),
        },
      ],
      { least: 1, most: 10 },
    ),
    items('加購好物', [
      {
        name: '天然洗衣皂',
        about: '椰子油製，適合手洗毛巾',
        price: 120,
        promotion: 62,
        product: plainProduct(63, 120),
      },
      {
        name: '禮盒包裝',
        about: '附提袋與小卡',
        price: 60,
        limit: 3,
        product: plainProduct(64, 60),
        pictures: ['boxes', 1],
      },
    ]),
    note('小卡上的話', '加購禮盒包裝時，我們會替您手寫'),
  ],
  602: [
    items(
      '水果箱',
      [
        {
          name: '小家庭箱',
          about: '四種當季水果，約 3 公斤',
          price: 680,
          product: plainProduct(65, 680),
          pictures: ['fruit', 3],
        },
        {
          name: '分享箱',
          about: '六種當季水果，約 6 公斤',
          price: 1280,
          product: plainProduct(66, 1280),
          pictures: ['fruit', 1],
        },
      ],
      { least: 1 },
    ),
  ],
}

/** A service without options of its own offers itself as its only item. */
const sampleOptions = ({ id, title, price, drawing }: SampleService) =>
  optionsById[id] ?? [
    items('服務項目', [{ name: title, price: Number(price) || 0, limit: 5, pictures: [drawing, 2] }], { least: 1 }),
    note('備註', '有需要特別留意的事，請告訴我們'),
  ]

type FileUrl = (path: string) => string

/**
 * The second value of `pictures` is a count, so 'aircon' with 3 gives the pictures 0, 1 and 2. The
 * image and its thumbnail use the same address.
 */
const imagesOf = ({ pictures }: Entry, fileUrl: FileUrl) =>
  ([0, 1, 2] as const).flatMap((number) => {
    if (!pictures || number >= pictures[1]) return []
    const address = fileUrl(picturePath(pictures[0], number))
    return { ImageUri: address, ThrumbUri: address }
  })

/**
 * Codes for category_option. questionCodes numbers the same kinds differently, so one can't stand
 * in for the other.
 */
const kindCodes = { items: 1, one: 2, several: 4, note: 5 }

/**
 * The entries of category 2011 are 20111, 20112 and so on. A tenth would be 20120, which no longer
 * begins with the category's id, and an eleventh would clash with the first entry of 2012. A note
 * with `least` is marked as required but keeps a lowest limit of 0, as it has nothing to count.
 */
export const categoryOf = (category: SampleCategory, id: number, fileUrl: FileUrl): OptionCategory => ({
  category_id: id,
  category_name: category.name,
  category_desc: category.about ?? '',
  category_tips: category.tips ?? '',
  category_option: kindCodes[category.kind],
  lowest_limit: category.kind === 'note' ? 0 : (category.least ?? 0),
  max_limit: category.most ?? 0,
  is_required: Boolean(category.least),
  price_option: (category.items ?? []).map((item, index): PricedItem => ({
    price_id: id * 10 + index + 1,
    price_name: item.name,
    price_desc: item.about ?? '',
    price: item.price,
    max_limit: item.limit ?? 0,
    Images: imagesOf(item, fileUrl),
    promotion_list: item.promotion ? [item.promotion] : [],
    promotion_data: [],
    ProductInfo: item.product ?? null,
  })),
  option: (category.choices ?? []).map((choice, index) => ({
    option_id: id * 10 + index + 1,
    option_name: choice.name,
    option_desc: choice.about ?? '',
    Images: imagesOf(choice, fileUrl),
  })),
})

/**
 * Categories are numbered from 1, so the four of service 201 are 2011 to 2014. Like the entries,
 * they extend the id by one digit only up to the ninth.
 */
export const optionsOf = (service: SampleService, fileUrl: FileUrl) =>
  sampleOptions(service).map((category, index) => categoryOf(category, service.id * 10 + index + 1, fileUrl))

/**
 * The same questions are asked whatever the service. Only the note has to be answered.
 */
const consultation = [
  one('想諮詢的主題', '價格與方案', '服務範圍與時間', '已經成立的訂單'),
  several('您在意的地方', ['價格', '時間彈性', '使用的清潔劑', '人員經驗'], { about: '最多選三項', most: 3 }),
  note('問題說明', '請簡單描述，客服專員會更快找到答案', 1),
]
const questionCodes = { items: 0, one: 1, several: 2, note: 3 }

/**
 * The second question gets the id 902 and its four choices 9021 to 9024. LowestLimit is 0 even for
 * the note, so IsRequired alone tells that it must be answered.
 */
export const consultationQuestions = () =>
  consultation.map((question, index): ConsultationQuestion => {
    const CategoryId = 901 + index
    return {
      CategoryId,
      CategoryName: question.name,
      CategoryDescription: question.about ?? '',
      Tips: question.tips ?? '',
      OptionId: questionCodes[question.kind],
      IsRequired: Boolean(question.least),
      LowestLimit: 0,
      MaxLimit: question.most ?? 0,
      QuestionInfoList: (question.choices ?? []).map(({ name }, place) => ({
        CategoryId,
        QuestionId: CategoryId * 10 + place + 1,
        QuestionName: name,
        QuestionDescription: '',
        Images: [],
      })),
    }
  })

/** `tiers` holds the discount per piece, by the number of pieces from which it applies. */
const promotion = (
  id: number,
  name: string,
  about: string,
  tiers: Record<number, number>,
  withCoupons = true,
): Promotion => ({
  PromotionId: id,
  PromotionName: name,
  PromotionDescription: about,
  StartTimeStr: `${slashedDate(inDays(-10))} 00:00:00`,
  EndTimeStr: `${slashedDate(inDays(20))} 23:59:59`,
  IsCombineDiscountTicket: withCoupons,
  DetailList: Object.entries(tiers).map(([pieces, DiscountAmount], index) => ({
    Id: id * 10 + index,
    Quantity: Number(pieces),
    DiscountAmount,
  })),
})

/**
 * Built anew at each call, so the period always runs from ten days back to twenty days ahead.
 * Tiers come out by rising number of pieces, because JavaScript sorts whole-number keys: promotion
 * 21 gives detail 210 with 200 off from 2 pieces, and 211 with 400 off from 4. A service without
 * promotions gets an empty list.
 */
export const promotionsOf = ({ id }: SampleService) =>
  ({
    201: [promotion(21, '多台一起洗更划算', '同一地址、同一天清洗的室內機可合併計算。', { 2: 200, 4: 400 })],
    401: [promotion(41, '檢測費優惠', '接受報價時，檢測費折抵 100 元。', { 1: 100 })],
    601: [
      promotion(61, '換季毛巾多件折', '毛巾、浴巾與小方巾可合併計算。', { 2: 30, 4: 60 }),
      promotion(62, '洗衣皂囤貨價', '數量有限，售完為止。', { 3: 20 }, false),
    ],
  })[id] ?? []
