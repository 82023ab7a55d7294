import type { PaymentType } from './services'

// Orders of home services, as the storefront's back end describes them.

/** An order that has just been created. */
export interface CreatedOrder {
  orders: {
    order_id: number
    order_sn: string
    service_id: number
    ServiceTypeId: number
    supplier_id: number
    SupplierCompanyName: string
    name: string
    phone: string
    IsProductModeOrder: boolean
    ServiceProcessMode?: { Mode: string } | null
    OrderSend: { MultiContact: boolean; ContactFlag: boolean } | null
  }
}

interface PaymentStatus {
  /** 1 unpaid, 2 and 3 paid, 9 and 10 refunded */
  Id: number
  Name: string
  CanPay: boolean
  HasFullPayment: boolean
}

/** The agreed address and time of an order. */
export interface OrderCheck {
  name: string
  phone: string
  tel: string
  mail: string
  note: string
  post_id: string
  city: string
  area: string
  address: string
  reservation_datetime: string
}

/** `process_id`: 1, 6 and 7 before the service, 8 quoted or to be sent, 10 in service, 2 and 9 done, 3 to 5 cancelled. */
export interface OrderStage {
  process_id: number
  process_datetime: string
  note: string
}

/** Fields shared by the order list and the order detail. */
interface OrderHead {
  order_id: number
  order_sn: string
  service_id: number
  service_title: string
  process_id: number
  process_order: string
  PaymentStatus: PaymentStatus
  ServiceProcessMode?: { Mode: string }
  /** Points for a full rating. */
  ServiceFullScoreBonus: number | null
  cost: number
  post_id: string
  city: string
  area: string
  address: string
  /** The time of day: 1 morning, 2 afternoon, 4 evening, 7 any. */
  reservation: number
  reservation_datetime: string
  order_reservation: { start_time: string; due_time?: string } | null
  IsProductModeOrder: boolean
  OrderSend: { MultiContact: boolean; ContactFlag: boolean; SendDays: number } | null
  OrderShipment: {
    EstimatedShippingDate: string
    LogisticsSupplierName: string
    ShipmentSn: string
    ShipmentTrackingUrl: string
  } | null
}

export interface OrderSummary extends OrderHead {
  IsQuotedPrice: boolean
  QuotationAmount: number | null
  completed_order_is_read: boolean
  /** 0 for none. */
  score: number
  OrderHasFullScore: boolean
  OrderServiceTime: { IsDispatchTechnicianMode: boolean } | null
  CustomerOrderCheck: Pick<OrderCheck, 'post_id' | 'city' | 'area' | 'address' | 'reservation_datetime'> | null
  order_contacts: { name: string }[]
  OrderStatus: OrderStage[]
}

/** The bank account for an order that is paid by transfer. */
export interface TransferAccount {
  ShowATMInfo: boolean
  BankName: string
  BankAccount: string
  BankAccountName: string
}

export interface CustomerOrder extends OrderHead {
  order_datetime: string
  SupplierCompanyName: string
  /** Something has been paid back. */
  has_LastRefundAmount: boolean
  name: string
  phone: string
  tel: string
  mail: string
  note: string
  referrer: string
  channel: { channel_type_id: number; channel_type_name: string; channel_type_other: string } | null
  ServiceTypeId: number
  supplier_id: number
  service_time_type_id: number
  NegotiateMode: { Id: number } | null
  PaymentSetting: { OrderPaymentOptions: (PaymentType & { PaymentTiming: string })[] } | null
  ATMPaymentBankInfo: TransferAccount | null
  /** What it cost before discounts. */
  orgin_cost: number
  BonusInfo: {
    UsedPoint: number
    DiscountAmount: number
    BonusHistory: { BonusPoint: number; BonusAmount: number; Disable: boolean }[]
  } | null
  EnterpriseCoinInfo: { Amount: number; LeftAmount: number } | null
  TicketInfo: { Name: string; Discount: number; IsDisable: boolean }[] | null
  invoice_mark_id: number
  carrier_type_id: number
  carrier_id: string
  npoban: string
  OrderTax: { id_number: string } | null
  MatchStatus: { Id: number } | null
  /** 1 weekdays, 2 weekend */
  ReservationWeekend: { Id: number } | null
  AuthorizationSupplierIds: number[]
  ScheduleDateList: string[]
  ScheduleServiceTime: {
    Date: string
    AuthorizationSupplierId: number
    ServiceHour: number
    StartTime: string
    DueTime: string
  }[]
  Laundry: { HadNoticedSupplier: boolean; ReceiveStartDateTime: string } | null
  AppointedStore: { Start: string; Due: string } | null
  OrderContactSends: { OrderContactId: number }[]
  order_contacts: { id: number; name: string; phone: string; tel: string; address: string }[]
}

/** The variant of a product that was ordered. */
interface OrderedProductInfo {
  Sku: {
    SkuId: number
    VariantsAndOptions: { ProductVariantName: string; ProductVariantOptionName: string }[]
  } | null
}

export interface OrderLine {
  category_name: string
  price_name: string
  price: number
  price_count: number
  ProductInfo: OrderedProductInfo | null
}

export interface OrderDetail {
  CustomerOrders: CustomerOrder
  /** The oldest first. */
  CustomerOrderChecks: OrderCheck[]
  CustomerOrderDetails: OrderLine[]
  CustomerOrderOptionDetails: { category_name: string; od_name: string }[]
  CustomerOrderQAs: { category_name: string; answer: string }[]
  ServiceTask: object | null
  Payment: { AmountToPay: number } | null
  PromotionData: {
    detail_list: { quantity: number; discount_amount: number; total_discount: number; is_delete: boolean }[]
  } | null
  RecommendOfferOrCodeDiscountDetail: {
    DetailData: {
      OrderDiscountAmount: number
      IsValid: boolean
      /** 1 an amount, 2 a percentage */
      DiscountRuleId: number
      MinAmount: number
      DiscountAmount: number
      DiscountPercent: number
    } | null
  } | null
  LogisticOrderServiceInfo: {
    TrackingNumber: string
    ProgressDetailList: { ServiceProgress: string; Quantity: number }[]
  } | null
  /** Which parts of the order the member may still edit. */
  CanUpdateOrders: { Address: boolean; Item: boolean; Invoice: boolean; Picture: boolean } | null
  OrderQuotedPrices: OrderLine[]
  OrderUploadPicture: { uris: string[]; ImgInfo: { Id: number; Uri: string }[] } | null
}

export interface Quotation {
  QuotationId: number
  Service: { Id: number; TypeId: number; Name: string }
  /** 2 accepted, 3 rejected, 4 cancelled; others await an answer. */
  Status: { Id: number } | null
  HasAcceptedQuotation: boolean
  Items: {
    Category: string
    PriceId: number
    PriceName: string
    Price: number
    PriceCount: number
    Promotion: { Id: number }[]
    ProductInfo: OrderedProductInfo | null
  }[]
  OrderNote: string | null
}

export interface ServicePicture {
  Id: number
  Uri: string
  CompressedUri?: string
  IsAfter: boolean
  /** The slot of the photo template that it fills. */
  StructureId: number
  Sort: number
}

interface PictureSet<Picture> {
  ServicePictures: Picture[]
  ServiceDatas: Picture[]
  HasExecutionPictureRegions: { Name: string }[]
}

/** Photos of the work, from its visits and from the order itself. */
export interface ServicePictures {
  OrderJob: PictureSet<ServicePicture & { ScheduleStartDate: string | null }> | null
  OrderCase: PictureSet<ServicePicture & { OrderCaseScheduleDate: string | null }> | null
}

export interface PictureTemplate {
  StructureId: number
  /** 3 a region, 4 a section, 5 the place of a photo */
  StructureTypeId: number
  StructureName: string
  Descriptions: string
  ExampleUri: string
  Structure?: PictureTemplate[]
}

interface AcceptanceCheck {
  UpdateName: string
  Note: string
  ItemList: {
    ItemType: string
    ItemName: string
    AbnormalReason: string
    CanService?: boolean
    AcceptancePass?: boolean | null
    DetailList: { Question: string; CheckboxAnswer: string; InputAnswer: string; AbnormalReason: string }[]
  }[]
}

export interface AcceptanceSummary {
  OrderAcceptanceId: number
  OrderAcceptanceName: string
  ServiceAt: string
  /** 3 when done. */
  AcceptanceFormList: { AfterServiceStatusId: number }[]
}

export interface Acceptance {
  ServiceAt: string
  OrderAcceptanceItemTypeSort: {
    OrderAcceptanceItemTypeSorts: { OrderAcceptanceItemType: string; OrderAcceptanceFormItemTypeSort: number }[]
  }
  AcceptanceFormList: {
    BeforeServiceDetail: AcceptanceCheck
    AfterServiceDetail: AcceptanceCheck | null
    VendorSignImageUrl: string
  }[]
  BeforeServiceSignImageUrl: string
  AfterServiceSignImageUrl: string
  BeforeServiceNotices: string[] | null
}
