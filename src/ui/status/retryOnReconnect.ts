import { getCurrentInstance, ref, watch } from 'vue'

/** Counts how often the network has returned. */
export const reconnections = ref(0)

/**
 * For a component that offers a retry: retries by itself when the network returns. On a covered page, it waits until the
 * page is in front again.
 */
export function retryOnReconnect(retry: () => unknown) {
  const instance = getCurrentInstance()
  watch(reconnections, () => {
    const coveredPage = instance?.subTree.el?.parentElement?.closest('.page-previous')
    if (coveredPage) coveredPage.addEventListener('page:afterin', retry, { once: true })
    else retry()
  })
}
