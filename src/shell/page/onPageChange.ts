import { onScopeDispose } from 'vue'

/** Calls the handler when any page is left. For overlays, which can lie outside the page that opened them. */
export function onPageChange(handler: () => void) {
  document.addEventListener('page:beforeout', handler)
  onScopeDispose(() => document.removeEventListener('page:beforeout', handler))
}
