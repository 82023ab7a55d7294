import { forgetSent, noteSent, untilEnded, type Notice } from '@/backend/cache/sent'

/**
 * For an outcome that somebody must know of, such as which doors stand open. If the app ends within `time` ms and before
 * the returned function is called, the next start tells it.
 */
export function tellUntilRead(notice: Notice, time: number) {
  let markAsRead = () => {}
  const key = noteSent({ subjects: [], notice, until: Date.now() + time })
  const read = untilEnded(key, () => new Promise<void>((resolve) => (markAsRead = resolve)))
  void read.then(() => forgetSent(key))
  return markAsRead
}
