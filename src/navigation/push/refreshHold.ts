import { ref, watch } from 'vue'

const holds = ref(0)

/**
 * A push rebuilds the list page that it is about, which would drop the outcome of a running action. While `isBusy`
 * is true, that waits.
 */
export function useRefreshHold(isBusy: () => boolean) {
  watch(isBusy, (isHeld, _, onCleanup) => {
    if (!isHeld) return
    holds.value++
    onCleanup(() => holds.value--)
  })
}

export function whenRefreshAllowed(refresh: () => void) {
  if (holds.value) watch(() => holds.value === 0, refresh, { once: true })
  else refresh()
}
