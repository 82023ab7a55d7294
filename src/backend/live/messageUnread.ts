import { $getLocalStorageControl } from '@/base/deviceRecord'
import { notificationBoxCountUnread } from '../endpoints/notificationBox'
import { useAppStore } from '../store/appStore'
import type { UnreadCounts } from '../store/messages'

let asked = 0

/** Call it before a request for the counts. An answer that a later request has overtaken would undo what was read. */
export function newestCounts() {
  const request = ++asked
  return (counts: UnreadCounts) => request === asked && useAppStore().setCountUnread(counts)
}

/** Loads how many messages are unread, for the bell and the message box. On failure the counts stay unchanged. */
export async function refreshNotificationUnreadCount() {
  if (!$getLocalStorageControl('code')) return
  const show = newestCounts()
  const answer = await notificationBoxCountUnread().catch(() => null)
  const counts = answer?.data.Data
  if (typeof counts?.Notice === 'number') show(counts)
}
