import { computed, ref, shallowRef } from 'vue'

/** The unread messages in each list of the message box. */
const nothingUnread = { Notice: 0, News: 0, Sharing: 0 }
export type UnreadCounts = typeof nothingUnread
const unreadKinds = Object.keys(nothingUnread) as (keyof UnreadCounts)[]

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

/** Unread counts and the chat connection. */
export function messageState() {
  const CountUnread = ref<Partial<UnreadCounts>>({ ...nothingUnread })
  const chatUnreadCount = ref(0)
  const hasAnyUnread = computed(
    () => chatUnreadCount.value > 0 || unreadKinds.some((kind) => (CountUnread.value[kind] ?? 0) > 0),
  )
  function clearUnreadCount() {
    CountUnread.value = { ...nothingUnread }
    chatUnreadCount.value = 0
  }

  const chatConnection = shallowRef<ChatConnection | null>(null)
  const chatWorkType = ['EcConsultation', 'EcPlatformConsultation']

  return {
    CountUnread,
    chatUnreadCount,
    hasAnyUnread,
    clearUnreadCount,
    chatConnection,
    chatWorkType,
  }
}
