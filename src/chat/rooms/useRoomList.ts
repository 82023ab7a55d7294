import { watch } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { createRetry } from '@/base/retry'
import { roomRooms, type ChatRoomRecord } from '@/backend/endpoints/chatRooms'
import { chatUserExists } from '@/backend/endpoints/signIn'
import { dataOf } from '@/backend/http'
import { readChatAuth } from '@/backend/live/chatAuth'
import { fetchChatUnread } from '@/backend/live/chatUnread'
import { useAppStore } from '@/backend/store/appStore'
import type { ChatConnection } from '@/backend/store/messages'
import { succeeded } from '@/device/platform'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { connectToHub, listenToHub, type ReceivedMessage } from '../hub'
import { readMarks } from '../room/useReadCursors'

/** More than fit on a screen. */
const pageSize = 20

/** The member's chat rooms, the latest message first. Follows new messages while it is shown. */
export function useRoomList(isShown: () => boolean, onError: () => unknown) {
  const store = useAppStore()
  let stopListening = () => {}

  const list = usePagedLoad<ChatRoomRecord, string>(
    async (PageToken) => {
      if (PageToken === undefined) {
        const hasChats = list.items.length > 0 || (store.loginStatus && dataOf(await chatUserExists()).Exists)
        if (!hasChats) return { items: [], next: null }
        void fetchChatUnread() // the tab's number and the marks in the list agree
        void followHub()
      }
      const { Rooms, Pagination } = dataOf(await roomRooms({ PageToken: PageToken ?? '', MaxCount: pageSize }))
      return { items: listOf(Rooms), next: Pagination.NextPageToken }
    },
    { id: ({ RoomId }) => RoomId, immediate: false, onError, key: () => store.loginStatus },
  )

  function moveToTop({ Room, Message }: ReceivedMessage<ChatRoomRecord>) {
    void fetchChatUnread()
    if (list.waiting) return void list.load() // its answer may not have the message yet
    const isOwn = String(Message.Sender?.UserId) === String(readChatAuth()?.ChatUserId)
    const UnreadCount = { Count: isOwn ? 0 : 1, Limit: 99, OverLimit: false }
    const others = list.items.filter(({ RoomId }) => RoomId !== Room.RoomId)
    list.items = [{ ...Room, LastMessage: Message, UnreadCount }, ...others]
  }

  const retry = createRetry(followHub)

  /** The rooms don't wait for a hub that is slow to answer. Once it does, they are read again. */
  async function followHub() {
    const { chatConnection } = store
    if (chatConnection?.state === 'Connected') return follow(chatConnection)
    const isConnected = await succeeded(connectToHub())
    if (!isShown()) return
    if (!isConnected) return retry.later()
    retry.end()
    if (list.waiting) await new Promise((resolve) => watch(() => list.waiting, resolve, { once: true }))
    await list.refresh()
  }

  function follow(connection: ChatConnection) {
    stopListening()
    if (!isShown()) return
    const stopEvents = listenToHub(connection, { 'User-OnRoomReceivedMessage': moveToTop })
    const stopReconnected = connection.onreconnected(() => void list.load())
    const stopClosed = connection.onclose(() => void followHub())
    stopListening = () => {
      stopEvents()
      stopReconnected()
      stopClosed()
      stopListening = () => {}
    }
  }

  watch(readMarks, () => isShown() && list.refresh()) // a room has just been left, and its mark was slow
  watch(
    isShown,
    (shown, _, onCleanup) => {
      if (!shown) return
      void $firebaseSetCurrentScreen('chat_list')
      if (!list.failIfOffline()) void list.load()
      onCleanup(() => {
        stopListening()
        retry.end()
      })
    },
    { immediate: true },
  )

  return list
}
