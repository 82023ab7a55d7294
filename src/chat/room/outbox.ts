import { computed, reactive, shallowRef } from 'vue'
import { $getRandomInt } from '@/base/data'
import { onSignOut } from '@/backend/store/state'

export interface OutgoingMessage {
  /** The client id, by which the chat service's copy is recognised. */
  id: number
  roomId: string
  text: string
  picture?: { file: File; address: string }
  state: 'sending' | 'sent' | 'failed'
  sentAt: number
}

/** Own messages that the chat service hasn't confirmed yet. They outlive the page, so that none is lost by leaving. */
const outbox = shallowRef<OutgoingMessage[]>([])
onSignOut(() => (outbox.value = []))

const drafts = reactive(new Map<string, string>())
onSignOut(() => drafts.clear())

/** What is typed, but not sent. It outlives the page too: a push can replace that. */
export const useDraft = (roomId: string) =>
  computed({ get: () => drafts.get(roomId) ?? '', set: (text) => drafts.set(roomId, text) })

let lastId = 0

export function addOutgoing(message: Pick<OutgoingMessage, 'roomId' | 'text' | 'picture'>) {
  const sentAt = Date.now()
  const id = (lastId = Math.max(lastId + 1, sentAt + $getRandomInt(0, 99)))
  const added: OutgoingMessage = { ...message, id, sentAt, state: 'sending' }
  outbox.value = [...outbox.value, added]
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
