import { memberId } from '@/backend/session/membership'
import { onMemberGone } from '@/backend/store/state'
import { usePageEvents } from '../page/usePageEvents'

/** By who types and what it is about. */
const drafts = new Map<string, object>()
const keyOf = (typist: ReturnType<typeof memberId>, name: string) => `${typist ?? ''}/${name}`
const isVisitors = (key: string) => key.startsWith('/')
onMemberGone(() => drafts.forEach((_, key) => isVisitors(key) || drafts.delete(key)))

/**
 * The state of something that is being typed: the state that `create` made comes back until `forget` is called. It
 * outlives its page, and an expired session for the same member. The name says what it is about, as in
 * "feedback/<community>".
 */
export function keepDraft<State extends object>(name: string, create: () => State) {
  const key = keyOf(memberId(), name)
  const visitors = keyOf(null, name) // goes on after a sign-in
  const state = (drafts.get(key) ?? drafts.get(visitors) ?? create()) as State
  drafts.delete(visitors)
  drafts.set(key, state)
  return { state, forget: () => void drafts.delete(key) }
}

/**
 * `keepDraft` for a page's form, which an expired session or a link can close. The draft ends when the user leaves the form
 * by Back, or with the returned function, once the form is sent.
 */
export function useDraft<State extends object>(name: string, create: () => State) {
  const typist = memberId()
  const { state, forget } = keepDraft(name, create)
  /** An expired session closes the page, too. */
  const isLeft = () => typist === null || typist === memberId()
  usePageEvents({ pageBeforeOut: ({ direction }) => direction === 'backward' && isLeft() && forget() })
  return [state, forget] as const
}
