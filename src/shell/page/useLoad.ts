import { ref, shallowRef } from 'vue'
import { useAppStore } from '@/backend/store/appStore'

export type Failure = 'offline' | 'failed'

/** Reads at once. Only the latest answer counts, and what was read before stays when a new read fails. */
export function useLoad<T>(read: () => Promise<T>, initial: T) {
  const data = shallowRef(initial)
  const waiting = ref(false)
  const failure = ref<Failure | null>(null)
  let latest = 0

  async function load() {
    const current = ++latest
    waiting.value = true
    const reading = new Promise<T>((resolve) => resolve(read()))
    const change = await reading.then(
      (answer) => () => {
        data.value = answer
        failure.value = null
      },
      () => () => (failure.value = useAppStore().onLineType ? 'failed' : 'offline'),
    )
    if (current !== latest) return
    change()
    waiting.value = false
  }

  void load()
  return { data, waiting, failure, load }
}
