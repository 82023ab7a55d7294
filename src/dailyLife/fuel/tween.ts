import { onScopeDispose, ref } from 'vue'
import { prefersReducedMotion } from '@/ui/reducedMotion'

/** From 0 to 1 with a quadratic ease-out. Times are in milliseconds. */
export function progress(elapsed: number, { duration = 1000, delay = 0 }) {
  const share = Math.min(Math.max((elapsed - delay) / duration, 0), 1)
  return 1 - (1 - share) ** 2
}

export const mix = (from: number[], to: number[], share: number) =>
  from.map((value, index) => value + ((to[index] ?? value) - value) * share)

/** The milliseconds since `restart`, updated on every frame up to `duration`. Under reduced motion it jumps there. */
export function useTimeline(duration: number) {
  const elapsed = ref(0)
  let frame = 0
  onScopeDispose(() => cancelAnimationFrame(frame))

  function restart() {
    cancelAnimationFrame(frame)
    const start = performance.now() - (prefersReducedMotion() ? duration : 0)
    const tick = () => {
      elapsed.value = Math.min(performance.now() - start, duration)
      if (elapsed.value < duration) frame = requestAnimationFrame(tick)
    }
    tick()
  }

  return { elapsed, restart }
}
