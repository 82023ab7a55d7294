import { ref, watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { usePageEvents } from '@/shell/page/usePageEvents'

/** How far a page scrolls until its navbar is opaque: 2.5 times the bar's height. */
const fadeDistance = 130

/**
 * Light status bar text while a picture lies behind it, and dark text once the navbar has faded in or the page is left
 * or covered. Returns the page's scroll listener.
 */
export function usePictureStatusBar() {
  const { toggleStatusBar } = useAppStore()
  const { isInFront } = usePageEvents()
  const isOverPicture = ref(true)

  watch(
    () => isInFront.value && isOverPicture.value,
    (isLight) => toggleStatusBar(isLight ? 'light' : 'default'),
    { flush: 'sync' }, // a page that is replaced is unmounted at once
  )

  return ({ target }: Event) => {
    if (target instanceof Element && target.matches('.page-content'))
      isOverPicture.value = target.scrollTop <= fadeDistance
  }
}
