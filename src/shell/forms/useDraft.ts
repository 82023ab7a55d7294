import { memberId } from '@/backend/session/membership'
import { onMemberGone } from '@/backend/store/state'
import { usePageEvents } from '../page/usePageEvents'

/** `typist` is null for a visitor, whose drafts go on after a sign-in. */
const drafts = new Map<string, { typist: ReturnType<typeof memberId>; state: object }>()
onMemberGone(() => drafts.forEach(({ typist }, name) => typist === null || drafts.delete(name)))

/**
 * The state of something that is being typed: the state that `create` made comes back until `forget` is called. It
 * outlives its page, and an expired session for the same member. The name says what it is about, as in
 * "feedback/<community>".
 */
export function keepDraft<State extends object>(name: string, create: () => State) {
  const typist = memberId()
  const kept = drafts.get(name)
  const state = (kept && [null, typist].includes(kept.typist) ? kept.state : create()) as State
  drafts.set(name, { typist, state })
  return { state, forget: () => void drafts.delete(name) }
}

/**
 * `keepDraft` for a page's form: framework7 builds a page anew on the way back from two pages further, as after a tapped
 * push. The draft ends when the user leaves the form by Back, or with the returned function, once the form is sent.
 */
export function useDraft<State extends object>(name: string, create: () => State) {
  const typist = memberId()
  const { state, forget } = keepDraft(name, create)
  /** An expired session closes the page, too. */
  const isLeft = () => typist === null || typist === memberId()
  usePageEvents({ pageBeforeOut: ({ direction }) => direction === 'backward' && isLeft() && forget() })
  return [state, forget] as const
}
