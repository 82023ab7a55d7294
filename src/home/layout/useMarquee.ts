/*
 * Runs a typewriter loop over a list of titles. A watcher restarts the loop from the first title
 * when the titles or the running state change, and its cleanup cancels the pending timer of the
 * former run. The loop only moves `index`, `phase` and `revealed`; the visible text is computed
 * from them.
 */
import { computed, ref, watch } from 'vue'

const durations = { letter: 60, empty: 300, idle: 3000, leaving: 300, blank: 350 }

/** Types out each title in turn while `isRunning`. Otherwise it shows the first one in full. */
export function useMarquee(titles: () => string[], isRunning: () => boolean) {
  const index = ref(0)
  const phase = ref<'entering' | 'idle' | 'leaving' | 'blank'>('idle')
  const revealed = ref(0)
  // Splits by code point, so a character stored as a surrogate pair is never shown half typed.
  const letters = computed(() => Array.from(titles()[index.value] ?? ''))

  // Titles are compared as one joined string, so a new array with the same titles doesn't restart
  // the loop.
  watch(
    [() => titles().join('\n'), isRunning],
    async ([, runs], _, onCleanup) => {
      let timer: ReturnType<typeof setTimeout> | undefined
      onCleanup(() => clearTimeout(timer))
      /** Never resolves once the timer is cleared, which ends the loop. */
      const wait = (duration: number) => new Promise((resolve) => (timer = setTimeout(resolve, duration)))

      index.value = 0
      phase.value = 'idle'
      while (runs) {
        phase.value = 'entering'
        if (!letters.value.length) await wait(durations.empty)
        for (revealed.value = 0; revealed.value < letters.value.length; revealed.value++) await wait(durations.letter)
        for (const next of ['idle', 'leaving', 'blank'] as const) {
          phase.value = next
          await wait(durations[next])
        }
        index.value = (index.value + 1) % titles().length
      }
    },
    { immediate: true },
  )

  const text = computed(() => letters.value.slice(0, phase.value === 'entering' ? revealed.value : undefined).join(''))
  return { index, phase, text }
}
