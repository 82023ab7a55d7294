import { ref } from 'vue'

const dragThreshold = 20
const swipeThreshold = 5

/** Collapses and expands a standing sheet by touch. A touch that starts sideways belongs to the slides inside it. */
export function useWalletSheetDrag() {
  const isExpanded = ref(true)
  /** Pixels that the finger has moved up; null unless the sheet is being dragged. */
  const distance = ref<number | null>(null)
  let start: { clientX: number; clientY: number } | undefined

  function touchstart({ touches }: TouchEvent) {
    start = touches[0]
  }

  function touchmove({ touches }: TouchEvent) {
    const touch = touches[0]
    if (!start || !touch) return
    const up = start.clientY - touch.clientY
    const sideways = Math.abs(touch.clientX - start.clientX)
    if (distance.value !== null || Math.abs(up) > Math.max(dragThreshold, sideways)) distance.value = up
    else if (sideways >= Math.max(swipeThreshold, Math.abs(up))) start = undefined
  }

  function touchend() {
    if (distance.value && Math.abs(distance.value) > dragThreshold) isExpanded.value = distance.value > 0
    distance.value = null
    start = undefined
  }

  return { isExpanded, distance, listeners: { touchstart, touchmove, touchend, touchcancel: touchend } }
}
