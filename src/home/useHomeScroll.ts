/*
 * Follows the home page's scroller, remembering its position for the next entry and logging each
 * new depth in tenths. The scroll listener feeds both, and entering the page restores the position
 * and starts the depth afresh.
 */
import { onMounted, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { scrollerOf } from '@/ui/layout/useScrollerDrag'

/** The scroll depth in tenths, from 1 to 10; 0 below 6 %. */
export function depthBucket(top: number, range: number) {
  // Overscroll is capped: 1040 of 1000 gives 100 %, bucket 10. With 110 of 1000, 11 % falls into
  // bucket 2, labelled "10-20".
  const percent = range > 0 ? Math.round(Math.min(top / range, 1) * 100) : 0
  return percent < 6 ? 0 : Math.ceil(percent / 10)
}

export const depthLabel = (bucket: number) => `${bucket === 1 ? 6 : 10 * (bucket - 1)}-${10 * bucket}`

/** Keeps the home page's scroll position while it is away, and logs how far it is scrolled. */
export function useHomeScroll(root: Readonly<Ref<HTMLElement | null>>, skipsDepth: Readonly<Ref<boolean>>) {
  let position = 0
  let deepest = 0
  let wasAtEnd = false

  function follow({ scrollTop, scrollHeight, clientHeight }: HTMLElement) {
    const range = scrollHeight - clientHeight
    position = scrollTop
    // A rest of less than one pixel counts as the end, since `scrollTop` can be fractional.
    const isAtEnd = range > 0 && range - scrollTop < 1
    if (isAtEnd && !wasAtEnd) void $firebaseLogEvent('home', '噢不！沒有更多了')
    wasAtEnd = isAtEnd

    const bucket = depthBucket(scrollTop, range)
    // Scrolling back up logs nothing, as `deepest` only grows until it is reset.
    if (skipsDepth.value || bucket <= deepest) return
    deepest = bucket
    void $firebaseLogEvent('首頁scroll', depthLabel(bucket))
  }

  const resetDepth = () => (deepest = 0)

  onMounted(() => {
    const scroller = scrollerOf(root.value)
    scroller?.addEventListener('scroll', () => follow(scroller), { passive: true })
  })
  usePageEvents({
    pageBeforeIn() {
      resetDepth()
      scrollerOf(root.value)?.scrollTo(0, position)
    },
  })

  return { resetDepth }
}
