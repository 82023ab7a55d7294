import { onMounted, ref } from 'vue'
import { afterNextPaint } from '../afterNextPaint'

/** True once the component has been drawn. What a long page shows below the screen can wait for that. */
export function useFirstFrame() {
  const isDrawn = ref(false)
  onMounted(async () => {
    await afterNextPaint()
    isDrawn.value = true
  })
  return isDrawn
}
