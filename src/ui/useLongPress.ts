import { onScopeDispose } from 'vue'

/** Touch listeners, for `v-on`, that call the handler after a press of `duration` ms without moving. */
export function useLongPress(handler: () => void, duration = 300) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let hasFired = false
  const cancel = () => clearTimeout(timer)
  onScopeDispose(cancel)

  return {
    touchstart() {
      cancel()
      hasFired = false
      timer = setTimeout(() => {
        hasFired = true
        handler()
      }, duration)
    },
    touchmove: cancel,
    touchcancel: cancel,
    touchend(event: TouchEvent) {
      cancel()
      if (hasFired && event.cancelable) event.preventDefault() // the click would land on whatever has just opened
    },
  }
}
