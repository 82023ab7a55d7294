import { onScopeDispose } from 'vue'

/** A resting finger moves a few pixels. */
const tolerance = 10

/** Touch listeners, for `v-on`, that call the handler after a press of `duration` ms without moving. */
export function useLongPress(handler: () => void, duration = 300) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let hasFired = false
  let start: Touch | undefined
  const cancel = () => clearTimeout(timer)
  onScopeDispose(cancel)

  return {
    touchstart({ touches }: TouchEvent) {
      cancel()
      hasFired = false
      start = touches[0]
      timer = setTimeout(() => {
        hasFired = true
        handler()
      }, duration)
    },
    touchmove({ touches: [touch] }: TouchEvent) {
      if (start && touch && Math.hypot(touch.clientX - start.clientX, touch.clientY - start.clientY) > tolerance)
        cancel()
    },
    touchcancel: cancel,
    touchend(event: TouchEvent) {
      cancel()
      if (hasFired && event.cancelable) event.preventDefault() // the click would land on whatever has just opened
    },
  }
}
