import { onScopeDispose, watch } from 'vue'
import { onResume } from '@/device/lifeCycle'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { usePageEvents } from './usePageEvents'

/**
 * For counts, alarms and whatever else pushes keep up to date: none arrives while the app is in the background or
 * offline, so they are read again when it returns. A page that another one covers reads on the way back instead, at its
 * `pageBeforeIn`.
 */
export function onReturn(reload: () => unknown) {
  const { isCurrent } = usePageEvents()
  function readIfShown() {
    if (isCurrent.value) void reload()
  }
  watch(reconnections, readIfShown)
  onScopeDispose(onResume(readIfShown))
}
