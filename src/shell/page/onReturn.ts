import { onScopeDispose, watch } from 'vue'
import { onResume } from '@/device/lifeCycle'
import { reconnections } from '@/ui/status/retryOnReconnect'

/**
 * For counts, alarms and whatever else pushes keep up to date: none arrives while the app is in the background or
 * offline, so they are read again when it returns.
 */
export function onReturn(reload: () => unknown) {
  watch(reconnections, () => void reload())
  onScopeDispose(onResume(() => void reload()))
}
