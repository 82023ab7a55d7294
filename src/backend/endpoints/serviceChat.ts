import { ecRequest } from '../hosts'
import { url, type Id } from '../http'

const { device, open } = ecRequest

/** The sender generates `MessageId`, to recognise the message when the chat service echoes it. */
interface Message {
  RoomId: string
  MessageId: Id
  Content: string
}

// Rooms with the vendor of an order or a consultation

/** The chat room of an order. */
export const chatRoomInfoExists = ({ orderId }: { orderId: Id }) =>
  device.post<{ ChatRoomId: string }>(url`/v2/ChatRoom/InfoExists/${orderId}`, undefined, { retryable: true })

interface LastOrder {
  order_id: number
  service_id: number
  service_title: string
  process_id: number
}
export const chatRoomLastOrderInfo = ({ roomId }: { roomId: string }) =>
  device.get<LastOrder>(url`/v2/ChatRoom/LastOrderInfo/${roomId}`)

export const chatRoomLastOrderDetail = ({ roomId }: { roomId: string }) =>
  device.get<{ CustomerOrders: { service_id: number } }>(url`/v2/ChatRoom/LastOrderDetail/${roomId}`)

/** The vendor's service hours, as text. */
export const chatRoomServiceTimes = ({ serviceId }: { serviceId: Id }) =>
  device.get<string>(url`/v2/ChatRoom/ServiceTimes/${serviceId}`)

/** Quick replies to choose from. */
export const chatRoomConsumerTemplate = () => open.get<string[]>('/ChatRoom/Consumer/Template')

export const chatRoomSendMessage = (body: Message) => device.post('/ChatRoom/SendMessage', body)

/** A form of `RoomId`, `MessageId` and `FormFile`. */
export const chatRoomSendFile = (file: FormData) => device.post('/ChatRoom/SendFile', file)

/** Ends the consultation; `Content` is its last message. */
export const chatRoomCloseConsultation = (body: { RoomId: string; Content: string }) =>
  device.post('/v2/ChatRoom/CloseConsultation', body)

// Rooms with the platform

/** The chat room of a consultation. */
export const platformConsultationChatRoomInfoExists = (body: { PlatformConsultationId: Id }) =>
  device.post<{ ChatRoomId: string }>('/v2/PlatformConsultationChatRoom/InfoExists', body, { retryable: true })

export interface RoomQuestion {
  CategoryRecordId: number
  CategoryRecordName: string
  CategoryRecordDescription: string
  CategoryRecordTips: string
  OptionId: number
  IsRequired: boolean
  LowestLimit: number
  MaxLimit: number
  ItemList: { ItemId: number; ItemName: string; ItemDescription: string }[]
}
interface LastConsultation {
  PlatformConsultationId: number
  ServiceId: number
  ServiceTitle: string
  ProcessStatusId: number
  IsQuickConsultation: boolean
  ShowPlatformConsultationQuestion: boolean
  QaList: unknown[]
  QuestionList: RoomQuestion[]
}
export const platformConsultationChatRoomGetRoomLastPlatformConsultationDetail = (query: { RoomId: string }) =>
  device.get<LastConsultation>('/v2/PlatformConsultationChatRoom/GetRoomLastPlatformConsultationDetail', query)

/** Quick replies to choose from. */
export const platformConsultationChatRoomGetConsumerTemplate = () =>
  device.get<string[]>('/PlatformConsultationChatRoom/GetConsumerTemplate')

interface Answers {
  PlatformConsultationId: Id
  AnswerList: { CategoryRecordId: number; CategoryRecordName: string; Answer: string[] }[]
}
export const platformConsultationChatRoomReplyPlatformConsultationQuestion = (body: Answers) =>
  device.post('/v2/PlatformConsultationChatRoom/ReplyPlatformConsultationQuestion', body)

export const platformConsultationChatRoomSendMessage = (body: Message) =>
  device.post('/v2/PlatformConsultationChatRoom/SendMessage', body)

/** A form of `RoomId`, `MessageId` and `FormFile`. */
export const platformConsultationChatRoomSendImage = (image: FormData) =>
  device.post('/v2/PlatformConsultationChatRoom/SendImage', image)

export const platformConsultationChatRoomClosePlatformConsultation = (body: object) =>
  device.post('/v2/PlatformConsultationChatRoom/ClosePlatformConsultation', body)
