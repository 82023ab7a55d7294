import { computed } from 'vue'
import { handle, state } from './state'

interface UnreadCounts {
  Notice: number
  News: number
  Sharing: number
}

/** The connection to the chat hub, as far as every page may rely on it. */
interface ChatConnection {
  state: string
  stop(): Promise<void>
}

const nothingUnread = { Notice: 0, News: 0, Sharing: 0 }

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

  const [PushNotificationType, setPushNotificationType] = state('')
  const [PushNotificationData, setPushNotificationData] = state<unknown>('')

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
    setPushNotificationType,
    PushNotificationData,
    setPushNotificationData,
  }
}
