import { roomUnreadCount } from '../endpoints/chatRooms'
import { useAppStore } from '../store/appStore'

/** On failure the count stays unchanged. */
export async function fetchChatUnread() {
  const store = useAppStore()
  if (!store.loginStatus) return store.setChatUnreadCount(0)
  const answer = await roomUnreadCount().catch(() => null)
  const count = answer?.data.Data?.Count
  if (typeof count === 'number') store.setChatUnreadCount(count)
}
