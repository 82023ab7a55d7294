import { watch, type Ref } from 'vue'
import { reconnections } from '../status/retryOnReconnect'

/**
 * Loads a picture again that has failed: when the network returns, and when the picture comes back into view, since a weak
 * network returns without an event.
 */
export function retryPicture(
  picture: Readonly<Ref<HTMLElement | null>>,
  hasFailed: () => boolean,
  retry: () => unknown,
) {
  watch(reconnections, () => hasFailed() && retry())
  watch(hasFailed, (failed, _, onCleanup) => {
    if (!failed || !picture.value) return
    let wasAway = false
    const observer = new IntersectionObserver(([entry]) => {
      if (!entry?.isIntersecting) wasAway = true
      else if (wasAway) retry()
    })
    observer.observe(picture.value)
    onCleanup(() => observer.disconnect())
  })
}
