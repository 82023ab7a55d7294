import { computed, ref, shallowRef, watch } from 'vue'
import { $sleep, listOf } from '@/base/data'
import { messageMessages, roomSubscribe, roomUnsubscribe } from '@/backend/endpoints/chatRooms'
import { getChatAuthToken } from '@/backend/hosts'
import { dataOf } from '@/backend/http'
import { readChatAuth } from '@/backend/live/chatAuth'
import { useAppStore } from '@/backend/store/appStore'
import type { ChatConnection } from '@/backend/store/messages'
import { onResume } from '@/device/lifeCycle'
import { onReloadPages } from '@/shell/page/useLoad'
import { connectToHub, listenToHub, type ReceivedMessage } from '../hub'
import { mergeBubbles, toBubble, toPendingBubble, toRows, type ChatBubble } from './bubbles'
import { inOrder } from './inOrder'
import { removeOutgoing, useOutgoing } from './outbox'
import { startStep } from './startStep'
import { t } from './texts'
import { useReadCursors } from './useReadCursors'

const pageSize = 10
/** After missing more, the loaded messages are dropped, and loaded again as the user scrolls up. */
const mostMissed = 100
const typingTime = 1000
const retryTime = 3000
/** How far the device's clock may be ahead of the chat service's. */
const clockError = 5 * 60_000

interface RoomEvents {
  /** A message of another user has been added. */
  onReceived: (bubble: ChatBubble) => unknown
  /** The connection is lost, and the hub client has stopped trying. */
  onClosed: (connection: ChatConnection) => unknown
}

const idOf = ({ id = 0 }: ChatBubble) => id

/** A room's messages: live from `enter` to `leave`, and kept in between. */
export function useRoomHistory(roomId: string, { onReceived, onClosed }: RoomEvents) {
  /** All messages from the oldest loaded one on, by their ids. */
  const held = shallowRef<ChatBubble[]>([])
  const isLoadingDataEnd = ref(false)
  const hasLoaded = ref(false)
  const waitingOlder = ref(false)
  const failedOlder = ref(false)
  const typingMessage = shallowRef<Pick<ChatBubble, 'name' | 'avatar'> | null>(null)
  let ownId = ''
  /** Changes whenever the room is entered, joined again after a lost connection, or left. */
  let visit = 0
  const cursors = useReadCursors(roomId, () => ownId)

  const outgoing = useOutgoing(roomId)
  const rows = computed(() => {
    const keys = new Set(held.value.map(({ key }) => key))
    const pending = outgoing.value.map(toPendingBubble).filter(({ key }) => !keys.has(key))
    return toRows([...held.value.filter(({ isNotice }) => !isNotice), ...pending], cursors.readUpTo.value)
  })

  function add(bubbles: ChatBubble[]) {
    held.value = mergeBubbles(held.value, bubbles)
    const keys = new Set(bubbles.map(({ key }) => key))
    removeOutgoing((message) => keys.has(toPendingBubble(message).key))
  }

  async function readPage(Offset: number) {
    const { Messages } = dataOf(await messageMessages({ RoomId: roomId, Offset, MaxCount: pageSize }))
    return listOf(Messages).map((message) => toBubble(message, ownId))
  }

  /** Up to this id no message is missing. */
  let completeUpTo = 0
  /** Whether the live messages continue the loaded ones without a gap. */
  let isComplete = false

  /** Whether own unconfirmed messages may be stored before this one: even one that seemed to fail may have arrived. */
  const mayFollowOwn = (bubble: ChatBubble | undefined) =>
    outgoing.value.some(({ sentAt }) => sentAt - clockError < (bubble?.sentAt ?? 0))

  /** Loads what is newer than the loaded messages; at first, the newest page. */
  async function catchUp() {
    const own = visit
    const seen = completeUpTo
    const sent = outgoing.value.filter(({ state }) => state === 'sent')
    const fresh: ChatBubble[] = []
    let page: ChatBubble[]
    let hasMissed: boolean
    do {
      page = await readPage(fresh.length)
      fresh.push(...page)
      hasMissed = page.length === pageSize && page.every((bubble) => idOf(bubble) > completeUpTo)
    } while (hasMissed && (completeUpTo || mayFollowOwn(page.at(-1))) && fresh.length < mostMissed)

    if (hasMissed) {
      held.value = held.value.filter((bubble) => idOf(bubble) > Math.max(...fresh.map(idOf)))
      removeOutgoing((message) => sent.includes(message)) // its copy is on an older page, or will arrive live
    }
    isLoadingDataEnd.value = page.length < pageSize || (!hasMissed && isLoadingDataEnd.value)
    add(fresh)
    completeUpTo = Math.max(completeUpTo, ...fresh.map(idOf))
    hasLoaded.value = true
    if (own !== visit || !completeUpTo) return
    void cursors.update(completeUpTo)
    if (seen) for (const bubble of held.value) if (idOf(bubble) > seen && bubble.type === 'received') onReceived(bubble)
  }

  async function loadOlder() {
    if (waitingOlder.value || isLoadingDataEnd.value || !hasLoaded.value) return
    waitingOlder.value = true
    failedOlder.value = false
    try {
      const first = held.value[0]
      const oldest = first?.id ?? Infinity
      let offset = held.value.length
      let page: ChatBubble[]
      let older: ChatBubble[]
      do {
        page = await readPage(offset)
        offset += page.length
        older = page.filter((bubble) => idOf(bubble) < oldest)
      } while (page.length === pageSize && !older.length) // newer messages have moved the pages
      if (held.value[0] !== first) return // the messages have been replaced meanwhile
      isLoadingDataEnd.value = page.length < pageSize
      add(older)
    } catch {
      failedOlder.value = true
    } finally {
      waitingOlder.value = false
    }
  }

  function addLive(bubble: ChatBubble) {
    add([{ ...bubble, isNotice: bubble.isNotice && !bubble.text }])
    if (isComplete) completeUpTo = Math.max(completeUpTo, idOf(bubble))
  }

  /** Messages of others, shown after a moment of typing, by their timers. */
  const arriving = new Map<ReturnType<typeof setTimeout>, ChatBubble>()

  function receive({ Room, Message }: ReceivedMessage) {
    if (String(Room.RoomId) !== roomId) return
    const bubble = toBubble(Message, ownId)
    if (bubble.type === 'sent') return addLive(bubble)
    typingMessage.value = { name: bubble.name, avatar: bubble.avatar }
    const timer = setTimeout(() => {
      arriving.delete(timer)
      typingMessage.value = null
      addLive(bubble)
      void cursors.update(Message.Id)
      onReceived(bubble)
    }, typingTime)
    arriving.set(timer, bubble)
  }

  // Another member must not see them.
  watch(
    () => useAppStore().loginStatus,
    () => {
      held.value = []
      isLoadingDataEnd.value = hasLoaded.value = false
      completeUpTo = 0
    },
  )

  let stop = () => {}

  /** In order, because a late "unsubscribe" would silence a room that has been entered again. */
  const setSubscription = (send: typeof roomSubscribe, { connectionId }: ChatConnection) =>
    inOrder(`subscription ${roomId}`, () => send({ RoomId: roomId, ConnectionId: connectionId ?? '' }))

  async function join(connection: ChatConnection) {
    const own = visit
    isComplete = false
    await startStep(t('ChatDetail.RoomFail'), setSubscription(roomSubscribe, connection))
    if (own !== visit) return
    await catchUp()
    if (own === visit) isComplete = true
  }

  /** After a reconnection, which changes the connection's id. Tries until it succeeds or the room is left. */
  async function rejoin(connection: ChatConnection) {
    const own = ++visit
    while (own === visit && connection.state === 'Connected') {
      try {
        return await join(connection)
      } catch {
        await $sleep(retryTime)
      }
    }
  }

  async function enter() {
    const own = ++visit
    await getChatAuthToken()
    ownId = String(readChatAuth()?.ChatUserId ?? ownId)
    // The messages wait neither for a slow hub nor for the "unsubscribe" of the last visit.
    const [connection] = await Promise.all([connectToHub(), catchUp()])
    if (own !== visit) return

    const stops = [
      listenToHub(connection, {
        'Room-OnReceivedMessage': receive,
        'Room-OnNewReadCursor': (cursor) => String(cursor.RoomId) === roomId && cursors.merge([cursor]),
      }),
      connection.onreconnected(() => void rejoin(connection)),
      connection.onclose(() => void onClosed(connection)),
      onResume(() => void cursors.update()),
    ]
    stop = () => {
      for (const end of stops) end()
      for (const [timer, bubble] of arriving) {
        clearTimeout(timer)
        addLive(bubble)
      }
      arriving.clear()
      typingMessage.value = null
      if (connection.connectionId) setSubscription(roomUnsubscribe, connection).catch(() => undefined)
    }
    await join(connection)
  }

  // After a while without the app or the network, a dead connection seems to work for another half a minute.
  onReloadPages(() => hasLoaded.value && catchUp().catch(() => undefined))

  function leave() {
    visit++
    stop()
    stop = () => {}
  }

  return {
    rows,
    newest: () => held.value.at(-1),
    partner: computed(() => held.value.findLast(({ name }) => name)?.name),
    hasLoaded,
    isLoadingDataEnd,
    waitingOlder,
    failedOlder,
    typingMessage,
    enter,
    leave,
    catchUp,
    loadOlder,
  }
}
