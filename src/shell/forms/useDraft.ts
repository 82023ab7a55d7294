import { onSignOut } from '@/backend/store/state'
import { usePageEvents } from '../page/usePageEvents'

const drafts = new Map<string, object>()
onSignOut(() => drafts.clear())

/**
 * The state of a form, kept outside its page: framework7 builds a page anew on the way back from two pages further, as
 * after a tapped push. The state that `create` made comes back until the user leaves the form by Back, or until the
 * returned function is called, once the form is sent. The name says whose draft it is, as in "feedback/<community>".
 */
export function useDraft<State extends object>(name: string, create: () => State) {
  const state = (drafts.get(name) as State | undefined) ?? create()
  drafts.set(name, state)
  const forget = () => void drafts.delete(name)
  usePageEvents({ pageBeforeOut: ({ direction }) => direction === 'backward' && forget() })
  return [state, forget] as const
}
