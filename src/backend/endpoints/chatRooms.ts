import { chatRequest } from '../hosts'
import type { Page } from '../http'

const { member } = chatRequest

/** This service answers without an envelope. */
const bare = true

interface ChatMessage {
  Id: number
  /** Chosen by the sender. */
  MessageId: string
  Type: string
  Content: string | null
  /** JSON of what belongs to the message: a picture, a link, an event. */
  Extras: string | null
  Sender: { UserId: string; Name: string; AvatarUrl: string | null }
  UpdateAt: string
}

interface ChatRoom {
  RoomId: string
  /** JSON of the kind of room, its title and picture. */
  Extras: string
  LastMessage: ChatMessage | null
  UnreadCount: { Count: number; Limit: number; OverLimit: boolean }
}

export const roomRooms = (query: { PageToken: string; MaxCount: number }) =>
  member.get<{ Rooms: ChatRoom[]; Pagination: { NextPageToken: string } }>('/v2/Room/Rooms', query, { bare })

export const roomUnreadCount = () => member.get<{ Count: number }>('/Room/UnreadCount', undefined, { bare })

/** The newest first. */
export const messageMessages = (query: Page & { RoomId: string }) =>
  member.get<{ Messages: ChatMessage[] }>('/Message/Messages', query, { bare })

// Who has read how far

interface ReadCursor {
  UserId: string
  ReadCursorMessageId: number
}
export const roomReadCursors = (query: { RoomId: string }) =>
  member.get<{ ReadCursors: ReadCursor[] }>('/Room/ReadCursors', query, { bare })

export const roomReadCursor = (body: { RoomId: string; ReadCursorMessageId: number }) =>
  member.put('/Room/ReadCursor', body)

// What the hub tells this phone: `ConnectionId` is that of the connection to the hub.

export const roomSubscribe = (body: { RoomId: string; ConnectionId: string }) => member.put('/Room/Subscribe', body)

export const roomUnsubscribe = (body: { RoomId: string; ConnectionId: string }) =>
  member.delete('/Room/Unsubscribe', body)

export const userSubscribe = (body: { ConnectionId: string }) => member.put('/User/Subscribe', body)
