/*
 * Tracks how far the reader has scrolled, which tab that position belongs to, and whether the
 * reader seems interested. Scroll events reach `handleScroll`, which updates the depth, logs newly
 * reached steps and lets the tab follow; `selectTab` works the other way, from tab to position.
 * The page calls `start` after a load, because content that cannot scroll would never trigger
 * `handleScroll`.
 */
import { computed, onScopeDispose, ref, watch, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { newDepthSteps, scrollDepth } from '@/shell/page/scrollDepth'
import { reportAll } from '@/shell/reports'
import { prefersReducedMotion } from '@/ui/reducedMotion'
import { isScrolledToEnd, lastReached, useScrollFollow } from '@/ui/layout/useScrollFollow'
import { canShowRatingInfo, type Intro } from './fetchMainData'
import { tList } from './texts'

export type Reading = ReturnType<typeof useReading>

const timeToRender = 100

/** The introduction page's tabs and scroll position, and what they say about the user's interest. */
export function useReading(intro: Ref<Intro | null>, sections: () => HTMLElement[]) {
  const scroller = () => sections()[0]?.closest<HTMLElement>('.page-content')

  /** The height of the navbar and the pinned tabs. */
  function coveredHeight() {
    const tabs = scroller()?.querySelector<HTMLElement>('[role=tablist]')
    return tabs ? Number.parseFloat(getComputedStyle(tabs).top) + tabs.offsetHeight : 0
  }

  const { current, follow, scrollTo } = useScrollFollow({
    sections,
    offset: coveredHeight,
    // The last section is short, so its tab belongs to the end of the page.
    pick: (content, all) =>
      isScrolledToEnd(content)
        ? all.length - 1
        : Math.min(lastReached(content, all, coveredHeight() + 8), all.length - 2),
  })
  // Without rating info the first label is dropped, so index 0 then names the second text. Until
  // the data has arrived all labels stay.
  const tabOptions = computed(() =>
    tList('ServiceIntro.TabOptions').slice(intro.value && !canShowRatingInfo(intro.value) ? 1 : 0),
  )
  const tabSelectedIndex = computed(() => Math.max(current.value, 0))
  const tabName = computed(() => tabOptions.value[tabSelectedIndex.value] ?? '')

  let everclickTab = false
  function selectTab(index: number) {
    // Sticky: returning to the first tab doesn't take the interest back.
    everclickTab ||= index > 0
    scrollTo(index)
    void $firebaseLogEvent('商品頁', `tab_${tabOptions.value[index]}`)
  }

  const percent = ref(0)
  const isReviewDeep = ref(false)
  // `once` keeps this to a single report, even if the flag falls and rises again.
  watch(isReviewDeep, () => reportAll('pageReviewDeep', { serviceId: String(intro.value?.service.service_id) }), {
    once: true,
  })

  let deepestLogged = 0
  function handleScroll({ target }: Event) {
    const content = scroller()
    // Scroll events from other elements are ignored, as are those before the data is there, since
    // the log entry needs the title and id.
    if (!content || target !== content || !intro.value) return
    percent.value = scrollDepth(content)
    // Exactly 50 is not deep yet; 51 is.
    isReviewDeep.value = percent.value > 50
    const { service_title, service_id } = intro.value.service
    for (const step of newDepthSteps(percent.value, deepestLogged)) {
      deepestLogged = step
      void $firebaseLogEvent('scroll', `商品頁_${step}_${service_title}_${service_id}`)
    }
    follow()
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  // `true` suppresses Vue's warning when there is no active scope.
  onScopeDispose(() => clearTimeout(timer), true)

  /** Call after each load. Content that fits on one screen counts as read. */
  function start() {
    timer = setTimeout(() => {
      const content = scroller()
      // An element that isn't laid out has both heights 0, which would compare as equal, so a zero
      // height must not count as read.
      if (content?.scrollHeight && content.scrollHeight === content.clientHeight) isReviewDeep.value = true
    }, timeToRender)
  }

  return {
    tabOptions,
    tabSelectedIndex,
    tabName,
    percent,
    selectTab,
    handleScroll,
    start,
    scrollToTop: () => scroller()?.scrollTo({ top: 0, behavior: prefersReducedMotion() ? 'instant' : 'smooth' }),
    isInterested: () => isReviewDeep.value || everclickTab,
  }
}
