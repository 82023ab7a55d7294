import { onScopeDispose } from 'vue'
import { topLayer } from './modalStack'

/**
 * Calls `restore` when a dialog, sheet or popup has closed and nothing has the focus, if `element` lies on top then. The
 * control that had the focus may be gone, or another dialog covered it when the focus was to return.
 */
export function onFocusLost(element: () => Element | null | undefined, restore: () => void) {
  const check = () =>
    queueMicrotask(() => {
      const isOnTop = topLayer()?.contains(element() ?? null)
      if (isOnTop && document.activeElement?.matches('body, dialog:not([open]) *')) restore() // a dialog fades out
    })
  const listening = new AbortController()
  // "close" doesn't bubble.
  for (const event of ['close', 'modal:closed'])
    document.addEventListener(event, check, { capture: true, signal: listening.signal })
  onScopeDispose(() => listening.abort())
}
