import { computed, ref, watch } from 'vue'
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
 * The current date as a text. Watch it to reload what is only true for a day: it changes at midnight, and when the page
 * or the app comes back on another day.
 */
export function useToday() {
  const now = useNow()
  return computed(() => new Date(now.value).toDateString())
}
