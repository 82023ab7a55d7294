import { ref } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast, $errorAlert } from '../dialogs/dialogs'

/**
 * What a button does over the network: a second tap does nothing, and a failure is shown once. With `rest`, taps do
 * nothing for so many milliseconds more, for instance on a screen that is on its way out.
 */
export function useAction<A extends unknown[]>(action: (...values: A) => Promise<unknown>, { rest = 0 } = {}) {
  const busy = ref(false)

  async function run(...values: A) {
    if (busy.value) return
    if (!useAppStore().onLineType) return $disconnectionShowToast()
    busy.value = true
    try {
      await action(...values)
    } catch {
      if (useAppStore().onLineType) void $errorAlert()
      else $disconnectionShowToast()
    } finally {
      if (rest) setTimeout(() => (busy.value = false), rest)
      else busy.value = false
    }
  }

  return { busy, run }
}
