import type { Id } from '../http'

// Home services and products, as the storefront's back end describes them.

export interface Picture {
  ImageUri: string
  ThrumbUri: string
}

export interface ServiceEntry {
  serviceId: number
  serviceTitle: string
  serviceDesc: string
  imageFile: string[] | null
  Tags: { IconName: string; TagName: string }[]
  has_promotion: boolean
  typeId: number
  typeName: string
  iconName: string
}

export interface ServiceCategory {
  /** -999 for the category that features services from all the others. */
  typeParent: number
  mainTypeName: string
  bannerUrl: string
  Main: ServiceEntry[]
}

export interface PaymentType {
  PaymentTypeId: number
  PaymentTypeName: string
  MinimumOrderAmountOfEnablePaymentType: number
}

export interface Service {
  service_id: number
  service_title: string
  type_id: number
  type_parent: number
  image_file: string[]
  /** 1 while it can be ordered. */
  is_check: number
  is_app: boolean
  /** 1 when somebody calls back after the order. */
  is_callback: number
  is_platform_consultation: boolean
  has_promotion: boolean
  /** 1 booking, 2 a web page elsewhere, 3 consultation with a vendor */
  order_mode_id: number
  /** 2 when a quotation sets the price. */
  NegotiateModeId: number
  IsProductMode: boolean
  /** How its orders run: "Laundry", "TCatLogistic" and others. */
  ServiceProcessMode?: { Mode: string }
  /** Times of day: 1 morning, 2 afternoon, 4 evening; as their sum or as a list. */
  reservation: number | number[]
  /** Days until the first date that can be booked. */
  delay_work_day: number
  serviceTimeType: { id: number } | null
  /** 1 an address, 2 a household */
  serviceAddressMode: { id: number } | null
  /** Who is called: 1 the buyer, 2 and 3 a recipient */
  serviceMultipContact: { id: number } | null
  IsNeedCheckContactPickUpFee: boolean
  CityAreaList: { MainName: string; AreaList: { ParentName: string }[] }[]
  ServiceOpenCommunity: { ComId: string }[]
  ServiceRemoveCommunity: { ComId: string }[]
  MinimumSpendSetting: { Dollar: number | null } | null
  PaymentTypeWithPaymentTiming: (PaymentType & { PaymentTimingName: string })[]
  DiscountCodeSetting?: { IsCanUseEnterpriseCoin: boolean } | null
  InvoiceSetting: { InvoiceResponsibilityId: number } | null
  /** Whether a leaving user is offered help, and the gift that may be offered too. */
  RetainSetting: { ServiceIsRetain: boolean; GiftGuid?: string | null } | null
  ProcessTimes: { Type: string; Seconds: number }[]
  CanUploadImage: boolean
  ImageIsRequired: boolean
  UploadNote: string | null
  Statistics: { SameSubcategoryOrderCount: number } | null
  /** A price, or a text to show instead. */
  RecommendedSellingPrice: number | string
  working_note: string | null
  warning_note: string | null
  // This and the following fields are HTML
  OverviewDescription: string
  content: string
  price_plan: string
  note: string
  service_ratings: string
  terms_content: string
}

/** A product variant, such as a colour or a size. */
interface Variant {
  ProductVariantId: number
  Name: string
  Version: number
  Options: { ProductVariantOptionId: number; Name: string; Version: number }[]
}

/** One combination of variant options that can be ordered. */
export interface Sku {
  SkuId: number
  Price: number
  Version: number
  VariantsAndOptions: { ProductVariantId: number; ProductVariantOptionId: number; Note: string }[]
}

export interface Product {
  ProductId: number
  Version: number
  /** 0 for a product without variants. */
  VariantCount: number
  Variants: Variant[]
  Skus: Sku[]
}

export interface PricedItem {
  price_id: number
  price_name: string
  price_desc: string
  price: number
  /** 0 for no limit. */
  max_limit: number
  Images: Picture[]
  promotion_list: number[]
  promotion_data: unknown
  ProductInfo: Product | null
}

/** A surcharge for meeting the courier in person. */
export interface FeeOption {
  PriceId: number
  PriceName: string
  Price: number
  ProductInfo?: Product | null
}

export interface OptionCategory {
  category_id: number
  category_name: string
  category_desc: string
  category_tips: string
  /** 1 items with quantities, 2 one choice, 3 choices without rules, 4 several choices, 5 a text */
  category_option: number
  /** 0 for no limit, here and in `max_limit`. */
  lowest_limit: number
  max_limit: number
  is_required: boolean
  price_option: PricedItem[]
  option: { option_id: number; option_name: string; option_desc: string; Images: Picture[] }[]
}

export interface OptionGroup {
  service_detail: { category: OptionCategory[] }[]
}

export interface ConsultationQuestion {
  CategoryId: number
  CategoryName: string
  CategoryDescription: string
  Tips: string
  /** 1 one choice, 2 several choices, 3 a text */
  OptionId: number
  IsRequired: boolean
  LowestLimit: number
  MaxLimit: number
  QuestionInfoList: {
    CategoryId: number
    QuestionId: number
    QuestionName: string
    QuestionDescription: string
    Images: Picture[]
  }[]
}

export interface ServiceScore {
  order_id: number
  name: string
  Community: { Name: string } | null
  city: string
  area: string
  score_time: string
  score: number
  note: string
  ScorePictureList: { FilePath: string; IsAfter: boolean }[]
  ScoreTagList: { TagName: string }[]
  reply_detail: { reply_content: string; reply_time: string }[]
}

export interface Promotion {
  PromotionId: number
  PromotionName: string
  PromotionDescription: string
  StartTimeStr: string
  EndTimeStr: string
  IsCombineDiscountTicket: boolean
  /** With at least `Quantity` items, each is discounted by `DiscountAmount`. */
  DetailList: { Id: number; Quantity: number; DiscountAmount: number }[]
}

export interface FavoriteService {
  ServiceId: number
  ServiceTitle: string
  ServiceDesc: string
  ImageFile: string
  IsCheck: boolean
}

export interface DeliveryQuestion {
  ServiceId: Id
  PostalCode: string
  PriceOptionIds: number[]
  ServiceProcessMode: string
}

/** Whether an address is delivered to, and at what price. */
export interface Delivery {
  /** 1 if the address isn't delivered to. */
  NotSend: number
  SendDays: number
  OutlyingIsland: boolean
  OutlyingIslandOption: OptionGroup | null
  FarSendOption: OptionGroup | null
  OutlyingIslandCorresponds: { OutlyingIslandPriceId: number; PriceId: number }[] | null
}
