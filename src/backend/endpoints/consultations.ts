/*
 * Covers two separate kinds of consultation. Those with a vendor are orders: they are started,
 * listed by state, opened in detail and rated by order id. Those with the platform have their own
 * ids: a first call tells whether a new one may be started for a service, two lists supply the
 * contact choices, and the last call sends the request.
 */
import { ecRequest } from '../hosts'
import { url, type Id } from '../http'

const { device, open } = ecRequest

// Vendor consultations, which are stored as orders

export interface ConsultationOrder {
  /**
   * This id opens the detail and the rating.
   */
  order_id: number
  service_title: string
  /** 1 looking for a vendor, 2 in service, 3 ended */
  process_id: number
  process_name: string
  order_datetime: string
  consultation_at: string | null
  redpoint?: boolean
}
/**
 * Takes several states at once: `[1, 2]` asks for the orders that haven't ended.
 */
export const consultationGetOrders = (query: { page: number; rows: number; process_id: number[] }) =>
  device.get<ConsultationOrder[]>('/v2/Consultation/GetOrders', query)

/**
 * `consultation_at` and `redpoint` come only with the list rows, so a page that needs them can't
 * rely on the detail. The option, answer and status lists are separate from the order's own
 * fields.
 */
export interface ConsultationOrderDetail {
  CustomerOrders: Omit<ConsultationOrder, 'consultation_at' | 'redpoint'> & {
    order_sn: string
    channel?: { channel_type_id: Id; channel_type_name: string; channel_type_other: string }
    referrer: string
    note: string
  }
  PersonalInfo: { Name: string; Phone: string | null; CountryCode: string; Gender: string; Birthday: string }
  CustomerOrderDetails: { category_name: string; price_name: string; price_count: number; price: number }[]
  CustomerOrderOptionDetails: { category_name: string; od_name: string }[]
  CustomerOrderQAs: { category_name: string; answer: string }[]
  /** The last entry is the current status. */
  CustomerOrderStatuses: { note: string; process_datetime: string }[]
}
/**
 * `orderId` becomes part of the path, not of the query.
 */
export const consultationGetOrderDetail = ({ orderId }: { orderId: Id }) =>
  device.get<ConsultationOrderDetail>(url`/v2/Consultation/GetOrderDetail/${orderId}`)

/** The last entry is the current rating; empty if the order isn't rated. */
export const consultationGetOrderScore = ({ orderId }: { orderId: Id }) =>
  device.get<{ score: number; note: string }[]>(url`/Consultation/GetOrderScore/${orderId}`)

/**
 * The order id travels in the body as `order_id`, unlike the `orderId` that the reads take.
 */
export const consultationSetOrderScore = (body: { order_id: Id; score: number; note: string }) =>
  device.post('/Consultation/SetOrderScore', body)

/** Starts a consultation with a vendor. */
export const consultationSetConsultationOrderByVendor = (order: { ServiceId: Id }) =>
  device.post<{ orders: { order_id: number } }>('/v2/Consultation/SetConsultationOrderByVendor', order)

/**
 * Answers with a list, so handle an empty one before taking the first `ChatRoomId`.
 */
export const consultationServiceChatRoom = (serviceId: Id) =>
  device.get<{ ChatRoomId: string }[]>(url`/Consultation/Service/${serviceId}/ChatRoom`)

// Consultations with the platform

interface OpenConsultation {
  /**
   * When this is false, a new request shouldn't be sent for the service; `ChatRoomId` and
   * `PlatformConsultationId` are in the same answer.
   */
  CanSetNewPlatformConsultation: boolean
  ChatRoomId: string
  PlatformConsultationId: number
}
export const platformConsultationGetUserServicePlatformConsultation = (query: { ServiceId: Id }) =>
  device.get<OpenConsultation>('/PlatformConsultation/GetUserServicePlatformConsultation', query)

export const platformConsultationGetContactMethodList = () =>
  open.get<{ ContactMethodList: { Id: number; ContactMethod: string }[] }>('/PlatformConsultation/GetContactMethodList')

export const platformConsultationGetContactTimeList = () =>
  open.get<{ ContactTimeList: { Id: number; ContactTime: string }[] }>('/PlatformConsultation/GetContactTimeList')

/**
 * Only the service, name and phone are required. The contact id lists take the `Id` values from
 * the two lists above, and `Answer` is an array even for a single answer.
 */
interface NewConsultation {
  ServiceId: Id
  Name: string
  Phone: string
  IsQuickConsultation?: boolean
  Note?: string
  ChannelTypeList?: { ChannelTypeId: number; ChannelTypeOther?: string }[]
  ContactMethodIdList?: number[]
  ContactTimeIdList?: number[]
  ConsultationQaList?: { CategoryId: number; CategoryName: string; Answer: string[] }[]
}
/** Starts a consultation with the platform. */
export const platformConsultationSetPlatformConsultation = (body: NewConsultation) =>
  device.post<{ PlatformConsultationId: number }>('/v2/PlatformConsultation/SetPlatformConsultation', body)
