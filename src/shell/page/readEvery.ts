import { watch } from 'vue'

/** For what changes while somebody watches, and no push tells. `isDue` is false while the page is covered. */
export const readEvery = (milliseconds: number, isDue: () => boolean, read: () => unknown) =>
  watch(
    isDue,
    (due, _, onCleanup) => {
      if (!due) return
      const timer = setInterval(read, milliseconds)
      onCleanup(() => clearInterval(timer))
    },
    { immediate: true },
  )
