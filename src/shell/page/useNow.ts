import { ref, watch } from 'vue'
import { usePageEvents } from './usePageEvents'

/** The current timestamp, updated every few seconds while the page is in front. */
export function useNow() {
  const now = ref(Date.now())
  const update = () => (now.value = Date.now())
  watch(usePageEvents().isInFront, (isInFront, _, onCleanup) => {
    if (!isInFront) return
    update()
    const timer = setInterval(update, 5000)
    onCleanup(() => clearInterval(timer))
  })
  return now
}
