import { computed } from 'vue'
import type { PushNotification } from '@/device/push/push'
import { handle, state } from './state'

export interface UnreadCounts {
  Notice: number
  News: number
  Sharing: number
}

/** The chat hub connection, shared by all chat pages. */
export interface ChatConnection {
  /** "Connected" while it is usable. */
  readonly state: string
  /** Used to subscribe to rooms. Changes with every reconnection. */
  readonly connectionId: string | null
  on<Payload>(event: string, handler: (payload: Payload) => void): void
  /** Removes all handlers of an event, including those of other pages. */
  off(event: string): void
  /** Called after every reconnection, automatic or manual. Returns the unsubscribe function. */
  onreconnected(handler: () => void): () => void
  /** Called when the connection is lost and all retries have failed. */
  onclose(handler: () => void): () => void
  /** Reconnects now, keeping all handlers. */
  reconnect(): Promise<void>
  /** Closes the connection without calling the `onclose` handlers. */
  stop(): Promise<void>
}

const nothingUnread = { Notice: 0, News: 0, Sharing: 0 }

/** Holds a value for one tick and then resets it, so that watchers also fire for repeated values. */
function pulse<T>(idle: T) {
  const [field, set] = state(idle)
  const toggle = (value: T) => {
    set(value)
    setTimeout(() => set(idle))
  }
  return [field, toggle] as const
}

/** Unread counts, the chat connection and the latest push notification. */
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
