import { latestOnly } from '@/base/latestOnly'
import { roomUnreadCount } from '../endpoints/chatRooms'
import { useAppStore } from '../store/appStore'

const ask = latestOnly()

/** On failure the count stays unchanged. So it does if a later request has overtaken this one. */
export async function fetchChatUnread() {
  const isLatest = ask()
  const store = useAppStore()
  if (!store.loginStatus) return void (store.chatUnreadCount = 0)
  const answer = await roomUnreadCount().catch(() => null)
  const count = answer?.Data?.Count
  if (typeof count === 'number' && isLatest()) store.chatUnreadCount = count
}
