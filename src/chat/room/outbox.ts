import { computed, reactive, shallowRef, watch } from 'vue'
import { $getRandomInt } from '@/base/data'
import { $setLocalStorage, readStored } from '@/base/storage'
import { onMemberGone } from '@/backend/store/state'

export interface OutgoingMessage {
  /** The client id, by which the chat service's copy is recognised. */
  id: number
  roomId: string
  text: string
  picture?: { file: File; address: string }
  state: 'sending' | 'sent' | 'failed'
  sentAt: number
}

const key = 'chatOutbox'

/** A text that nobody has sent again by then is old news. */
const longestKept = 86_400_000

/** What the app was sending when it ended may not have arrived. It is up to the user to send it again. */
const readOutbox = () =>
  (readStored<OutgoingMessage[]>(key) ?? [])
    .filter(({ sentAt }) => Date.now() - sentAt < longestKept)
    .map((message): OutgoingMessage => ({ ...message, state: 'failed' }))

/**
 * Own messages that the chat service hasn't confirmed yet. They outlive the page, and texts also the app, so that none is
 * lost by leaving.
 */
const outbox = shallowRef(readOutbox())
onMemberGone(() => (outbox.value = []))
watch(
  outbox,
  (messages) => {
    const texts = messages.filter(({ picture, state }) => !picture && state !== 'sent')
    if (texts.length) $setLocalStorage(key, JSON.stringify(texts))
    else localStorage.removeItem(key)
  },
  { flush: 'sync' },
)

const draftsKey = 'chatDrafts'
const drafts = reactive(new Map(readStored<[string, string][]>(draftsKey)))
onMemberGone(() => drafts.clear())
watch(drafts, () => {
  const typed = [...drafts].filter(([, text]) => text)
  if (typed.length) $setLocalStorage(draftsKey, JSON.stringify(typed))
  else localStorage.removeItem(draftsKey)
})

/** What is typed, but not sent. It outlives the page, which a push can replace, and the app. */
export const useDraft = (roomId: string) =>
  computed({ get: () => drafts.get(roomId) ?? '', set: (text) => drafts.set(roomId, text) })

let lastId = 0

function newId() {
  lastId = Math.max(lastId + 1, Date.now() + $getRandomInt(0, 99))
  return lastId
}

/** A message that is sent again keeps its `id`, so that it shows once even if both copies arrive. */
export function addOutgoing({
  roomId,
  text,
  picture,
  id = newId(),
}: Pick<OutgoingMessage, 'roomId' | 'text' | 'picture'> & { id?: number }) {
  const added: OutgoingMessage = { roomId, text, picture, id, sentAt: Date.now(), state: 'sending' }
  outbox.value = [...outbox.value.filter((message) => message.id !== id), added]
  return added
}

/** Does nothing if the message has been confirmed meanwhile: a late failure must not offer to send it again. */
export function setOutgoingState(id: number, state: OutgoingMessage['state']) {
  outbox.value = outbox.value.map((message) => (message.id === id ? { ...message, state } : message))
}

export function removeOutgoing(isDone: (message: OutgoingMessage) => boolean) {
  if (outbox.value.some(isDone)) outbox.value = outbox.value.filter((message) => !isDone(message))
}

export const useOutgoing = (roomId: string) =>
  computed(() => outbox.value.filter((message) => message.roomId === roomId))

export const findOutgoing = (id: number) => outbox.value.find((message) => message.id === id)
