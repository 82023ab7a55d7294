import { computed } from 'vue'
import type { PushNotification } from '@/device/push/push'
import { handle, state } from './state'

export interface UnreadCounts {
  Notice: number
  News: number
  Sharing: number
}

/** The connection to the chat hub, which every page with chats shares. */
export interface ChatConnection {
  /** "Connected" while it can be used. */
  readonly state: string
  /** The hub's name for it, under which it subscribes to rooms; a new one after each reconnection. */
  readonly connectionId: string | null
  on<Payload>(event: string, handler: (payload: Payload) => void): void
  /** Drops all handlers of an event, those of other pages too. */
  off(event: string): void
  /** It is back under a new id, whoever brought it back. The returned function ends the call-backs. */
  onreconnected(handler: () => void): () => void
  /** It is lost, and has given up trying. */
  onclose(handler: () => void): () => void
  /** Brings it back at once, with all its handlers. */
  reconnect(): Promise<void>
  /** Ends it without a word to anybody. */
  stop(): Promise<void>
}

const nothingUnread = { Notice: 0, News: 0, Sharing: 0 }

/** Holds a value for one tick, so that watchers see every value, the same one twice included. */
function pulse<T>(idle: T) {
  const [field, set] = state(idle)
  const toggle = (value: T) => {
    set(value)
    setTimeout(() => set(idle))
  }
  return [field, toggle] as const
}

/** Unread counts, the chat connection and the push that has just come in. */
export function messageState() {
  const [CountUnread, setCountUnread] = state<Partial<UnreadCounts>>({ ...nothingUnread })
  const [chatUnreadCount, setChatUnreadCount] = state(0)
  const hasAnyUnread = computed(() => {
    const { Notice = 0, News = 0, Sharing = 0 } = CountUnread.value
    return Notice + News + Sharing + chatUnreadCount.value > 0
  })
  function clearUnreadCount() {
    setCountUnread({ ...nothingUnread })
    setChatUnreadCount(0)
  }

  const [chatConnection, setChatConnection] = handle<ChatConnection | null>(null)
  const chatWorkType = ['EcConsultation', 'EcPlatformConsultation']

  const [PushNotificationType, togglePushNotificationType] = pulse('')
  const [PushNotificationData, togglePushNotificationData] = pulse<PushNotification | null>(null)

  return {
    CountUnread,
    setCountUnread,
    chatUnreadCount,
    setChatUnreadCount,
    hasAnyUnread,
    clearUnreadCount,
    chatConnection,
    setChatConnection,
    chatWorkType,
    PushNotificationType,
    togglePushNotificationType,
    PushNotificationData,
    togglePushNotificationData,
  }
}
