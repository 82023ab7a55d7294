import { computed } from 'vue'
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

/** Unread counts and the chat connection. */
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
  }
}
