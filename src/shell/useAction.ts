import { ref } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast, $errorAlert } from './dialogs'

/** What a button does over the network: a second tap does nothing, and a failure is shown once. */
export function useAction<A extends unknown[]>(action: (...values: A) => Promise<unknown>) {
  const busy = ref(false)

  async function run(...values: A) {
    if (busy.value) return
    if (!useAppStore().onLineType) return $disconnectionShowToast()
    busy.value = true
    try {
      await action(...values)
    } catch {
      await $errorAlert()
    } finally {
      busy.value = false
    }
  }

  return { busy, run }
}
