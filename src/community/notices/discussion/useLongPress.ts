import { onScopeDispose } from 'vue'

/** Touch listeners, for `v-on`, that call the handler after a press of 300 ms without moving. */
export function useLongPress(handler: () => void) {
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
      }, 300)
    },
    touchmove: cancel,
    touchcancel: cancel,
    touchend(event: TouchEvent) {
      cancel()
      if (hasFired && event.cancelable) event.preventDefault() // the click would land on whatever has just opened
    },
  }
}
