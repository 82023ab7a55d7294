import { computed, ref, watch, type Ref } from 'vue'
import { $loadingHide, $loadingShow } from '@/shell/dialogs/dialogs'

/** The page's one spinner. It stays for as long as anything needs it, and never covers another page. */
export function useSpinner(isInFront: Readonly<Ref<boolean>>) {
  const running = ref(0)
  const isShown = computed(() => isInFront.value && running.value > 0)
  watch(isShown, (shown, _, onCleanup) => {
    if (!shown) return
    $loadingShow()
    onCleanup($loadingHide)
  })

  /** Shows the spinner until the work settles. */
  async function during<T>(work: Promise<T>) {
    running.value++
    try {
      return await work
    } finally {
      running.value--
    }
  }
  return { during }
}
