import { memberId } from '@/backend/session/membership'
import { onMemberGone } from '@/backend/store/state'

/** By who types and what it is about. */
const drafts = new Map<string, object>()
const keyOf = (typist: ReturnType<typeof memberId>, name: string) => `${typist ?? ''}/${name}`
const isVisitors = (key: string) => key.startsWith('/')
onMemberGone(() => drafts.forEach((_, key) => isVisitors(key) || drafts.delete(key)))

/**
 * The state of something that is being typed: the state that `create` made comes back until `forget` is called, once it is
 * sent or the user has agreed to discard it. It outlives its page, and an expired session for the same member. The name
 * says what it is about, as in "feedback/<community>".
 */
export function keepDraft<State extends object>(name: string, create: () => State) {
  const key = keyOf(memberId(), name)
  const visitors = keyOf(null, name) // goes on after a sign-in
  const state = (drafts.get(key) ?? drafts.get(visitors) ?? create()) as State
  drafts.delete(visitors)
  drafts.set(key, state)
  return { state, forget: () => void drafts.delete(key) }
}
