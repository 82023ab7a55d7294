import { onScopeDispose } from 'vue'
import { viewOf } from '../router/frontView'

/**
 * Calls the handler when any page is left, but for those of an alarm. For overlays, which can lie outside the page that
 * opened them.
 */
export function onPageChange(handler: () => void) {
  const listener = ({ target }: Event) => viewOf(target as Element) === 'alarmScreen' || handler()
  document.addEventListener('page:beforeout', listener)
  onScopeDispose(() => document.removeEventListener('page:beforeout', listener))
}
