import { getCurrentInstance, ref, watch } from 'vue'

/** Counts how often the network has returned. */
export const reconnections = ref(0)

/** For a component that offers a retry: retries by itself when the network returns, unless its page is covered. */
export function retryOnReconnect(retry: () => unknown) {
  const instance = getCurrentInstance()
  const isCovered = () => Boolean(instance?.subTree.el?.parentElement?.closest('.page-previous'))
  watch(reconnections, () => isCovered() || retry())
}
