import { getCurrentInstance, onMounted, ref } from 'vue'
import { afterNextPaint } from '../afterNextPaint'

/** The components that have been drawn since the start. */
const drawn = new WeakSet<object>()

/**
 * True once the page has been drawn. The first time, its code runs slowly, so let the content of a heavy page wait for
 * this. Later it is true at once: on the way back to a page, the scroll position needs the full height.
 */
export function useFirstFrame() {
  const component = getCurrentInstance()?.type ?? {}
  const isDrawn = ref(drawn.has(component))
  onMounted(async () => {
    await afterNextPaint()
    drawn.add(component)
    isDrawn.value = true
  })
  return isDrawn
}
