import type { Id } from '../http'

// The bodies that create a home-service order. They carry lines and chosen discounts; the server computes the amount.

/** The SKU of a product, with the versions that the buyer saw. The server refuses outdated versions. */
export interface OrderedProduct {
  ProductId: number
  Version: number
  Sku: {
    SkuId: number
    Version: number
    VariantsAndOptions: {
      ProductVariantId: number
      ProductVariantOptionId: number
      ProductVariantVersion: number
      ProductVariantOptionVersion: number
    }[]
  }
}

export interface OrderLineRequest {
  price_id: number
  price_count: number
  /** An empty object on a contact fee without a product. */
  ProductInfo?: OrderedProduct | Record<string, never>
}

/** A recipient. A mobile number goes in `phone` and a landline in `tel`; any other number in neither. */
interface OrderContact {
  name: string
  phone?: string
  tel?: string
  post_id: string
  address: string
}

interface OrderReservation {
  start_time: string
  due_time?: string
}

type OrderReceiver = Record<'Name' | 'Phone' | 'Address' | 'PostNumber' | 'City' | 'Area', string>

/** Empty when the supplier issues the invoice. */
interface OrderInvoice {
  /** 1 issued to the buyer, 2 donated, 4 issued by the store */
  InvoiceMark?: number
  /** 1 none, 2 e-mail, 3 mobile barcode */
  InvoiceCarrierType?: number
  mail?: string
  OrderTax?: Record<'id_number' | 'title' | 'post_id' | 'city' | 'area', string>
  npoban?: string
  carrier_id?: string
}

/** A consultation with a vendor sends none of the three optional fields. */
export interface OrderDiscounts {
  DiscountCode: string
  TicketInstanceId?: number | null
  BonusUsed?: number | null
  EnterPriseCoinUsed?: number | null
}

type ServiceContact = Partial<Record<'name' | 'phone' | 'tel' | 'post_id' | 'city' | 'area' | 'address', string>>

interface Shipping {
  /** The code of the package type. */
  ItemCode?: Id
  OutlyingIsland?: boolean
  FarSend?: boolean
  SendDays?: number
}

export interface OrderRequest extends ServiceContact, OrderInvoice, OrderDiscounts {
  /** Null for a service that comes to a household. */
  finalOrderData: OrderReceiver | null
  service_id: number
  note: string
  referrer: string
  channel: { channel_type_id: number; other: string }
  order_contacts?: OrderContact[]
  promotion_id_list: number[]
  CreateOrderVersion: string
  IsContactPickUp: boolean
  /** 1 morning, 2 afternoon, 4 evening, 7 any */
  reservation: number
  /** This and the times of `order_reservation` are written "YYYY-MM-DD HH:mm:ss". */
  reservation_datetime: string
  order_reservation?: OrderReservation
  /** 1 weekdays, 2 weekend, 3 either */
  ReservationWeekendId?: number
  /** The items, then the contact fees, then the pick-up fee. */
  details: OrderLineRequest[]
  optionDetails: { option_id: number }[]
  qaList: { category_id: number; answer: string }[]
  OrderSend: Shipping & { ContactFlag: boolean }
  account_com_id?: Id
  service_com_id?: Id
  platform_consultation_id?: number
  PaymentSetting: {
    /** The platform issues the invoice. */
    HarvoInvoiceResponsibility: boolean
    OrderPaymentOptions: {
      PaymentTypeId: number
      PaymentTypeName: string
      MinimumOrderAmountOfEnablePaymentType: number
      PaymentTiming: string
      CustomerChooseThisPaymentType: boolean
    }[]
  }
}

export interface TCatOrderRequest extends Omit<
  OrderRequest,
  'order_contacts' | 'promotion_id_list' | 'details' | 'qaList'
> {
  OrderSend: OrderRequest['OrderSend'] & { MultiContact: boolean }
  OrderContactOrderDetails: {
    VirtualId: number
    OrderContact: OrderContact
    OrderContactSend: Shipping
    OrderDetails: OrderLineRequest[]
  }[]
}

export interface GuestOrderRequest {
  Order: OrderRequest
  /** The first three fields prove that the phone was verified by SMS. */
  CreateGuestAccount: Record<'Phone' | 'Code' | 'VerificationCode' | 'Name' | 'Gender' | 'Birthday', string>
  /** `CommunityUserCode` is the device token. */
  DeviceInfo: Record<'CommunityUserCode' | 'Device' | 'Model' | 'UUID', string>
  GuestDiscountInfo: { EnterpriseCodes: string[] }
}
