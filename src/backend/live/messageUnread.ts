import { $getLocalStorageControl } from '@/base/deviceRecord'
import { latestOnly } from '@/base/latestOnly'
import { notificationBoxCountUnread } from '../endpoints/notificationBox'
import { useAppStore } from '../store/appStore'
import type { UnreadCounts } from '../store/messages'

const ask = latestOnly()

/** Call it before a request for the counts. An answer that a later request has overtaken would undo what was read. */
export function newestCounts() {
  const isLatest = ask()
  return (counts: UnreadCounts) => {
    if (isLatest()) useAppStore().CountUnread = counts
  }
}

/** Loads how many messages are unread, for the bell and the message box. On failure the counts stay unchanged. */
export async function refreshNotificationUnreadCount() {
  if (!$getLocalStorageControl('code')) return
  const show = newestCounts()
  const answer = await notificationBoxCountUnread().catch(() => null)
  const counts = answer?.Data
  if (typeof counts?.Notice === 'number') show(counts)
}
