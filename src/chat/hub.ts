import type { ChatMessageRecord, ChatReadCursor, ChatRoomRecord } from '@/backend/endpoints/chatRooms'
import type { Id } from '@/backend/http'
import { initChatConnection } from '@/backend/live/chatHub'
import { useAppStore } from '@/backend/store/appStore'
import type { ChatConnection } from '@/backend/store/messages'

export interface ReceivedMessage<Room = { RoomId: Id }> {
  Room: Room
  Message: ChatMessageRecord
}

interface ChatHubEvents {
  'Room-OnReceivedMessage': ReceivedMessage
  'Room-OnNewReadCursor': ChatReadCursor
  'User-OnRoomReceivedMessage': ReceivedMessage<ChatRoomRecord>
}

type Handlers = { [Event in keyof ChatHubEvents]?: (payload: ChatHubEvents[Event]) => void }

/** The SignalR client warns about each event without a handler. */
const ignored = [
  'Room-OnSubscribed',
  'User-OnSubscribed',
  'User-OnRoomUpdated',
  'User-OnRoomDeleted',
  'Room-OnUserStartedTyping',
  'Room-OnUserStoppedTyping',
  'Room-OnUpdated',
  'Room-OnUserUpdated',
]
const events = ['Room-OnReceivedMessage', 'Room-OnNewReadCursor', 'User-OnRoomReceivedMessage', ...ignored]

/** The shared hub connection. Opens one if there is none that works. */
export function connectToHub(): Promise<ChatConnection> {
  const { chatConnection } = useAppStore()
  return chatConnection?.state === 'Connected' ? Promise.resolve(chatConnection) : initChatConnection()
}

/** Replaces the handlers of other pages: only the page in front listens. Returns the unsubscribe function. */
export function listenToHub(connection: ChatConnection, handlers: Handlers) {
  const stop = () => events.forEach((event) => connection.off(event))
  stop()
  for (const event of events) connection.on(event, (handlers as Record<string, () => void>)[event] ?? (() => {}))
  return stop
}
