import { roomUnreadCount } from '../endpoints/chatRooms'
import { useAppStore } from '../store/appStore'

let asked = 0

/** On failure the count stays unchanged, as it does if a later call has overtaken the answer. */
export async function fetchChatUnread() {
  const request = ++asked
  const store = useAppStore()
  if (!store.loginStatus) return store.setChatUnreadCount(0)
  const answer = await roomUnreadCount().catch(() => null)
  const count = answer?.data.Data?.Count
  if (typeof count === 'number' && request === asked) store.setChatUnreadCount(count)
}
