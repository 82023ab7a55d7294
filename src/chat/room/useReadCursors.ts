import { ref } from 'vue'
import { listOf, type SentList } from '@/base/data'
import { createRetry } from '@/base/retry'
import { roomReadCursor, roomReadCursors, type ChatReadCursor } from '@/backend/endpoints/chatRooms'
import { dataOf, isRefusal } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'

/** Counts what has been marked as read. The list of rooms may have been read before. */
export const readMarks = ref(0)

/** Read receipts in both directions. */
export function useReadCursors(roomId: string, ownId: () => string) {
  /** The newest message that another user has read. */
  const readUpTo = ref(0)
  let seen = 0
  let reported = 0
  let isUpdating = false

  function merge(cursors: SentList<ChatReadCursor>) {
    for (const { UserId, ReadCursorMessageId } of listOf(cursors))
      if (String(UserId) !== ownId()) readUpTo.value = Math.max(readUpTo.value, ReadCursorMessageId)
  }

  async function report() {
    const ReadCursorMessageId = seen
    if (reported >= seen) return
    await roomReadCursor({ RoomId: roomId, ReadCursorMessageId })
    reported = ReadCursorMessageId
    readMarks.value++
  }

  /**
   * Marks the messages up to this one as read; those that come in the background, or below a web page, with the next
   * call. Tries again after an outage, also once the room has been left.
   */
  async function update(messageId = seen) {
    seen = Math.max(seen, messageId)
    if (isUpdating || document.hidden || useAppStore().browserInFront) return
    isUpdating = true
    try {
      do {
        const [answer] = await Promise.all([roomReadCursors({ RoomId: roomId }), report()])
        merge(dataOf(answer).ReadCursors)
      } while (reported < seen)
      retry.end()
    } catch (error) {
      if (!isRefusal(error)) retry.later()
    } finally {
      isUpdating = false
    }
  }

  const retry = createRetry(() => update())

  return { readUpTo, merge, update }
}
