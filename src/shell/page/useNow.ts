import { ref, watch } from 'vue'
import { startOfDay } from '@/base/dates'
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

/**
 * Reloads what is only true for a day: at midnight, and as soon as the page or the app is in front again on another
 * day. The returned function tells a page that is being entered whether this is about to happen.
 */
export function useDailyReload(reload: () => unknown) {
  const now = useNow()
  watch(() => startOfDay(now.value), reload)
  return () => startOfDay(now.value) !== startOfDay(Date.now())
}
