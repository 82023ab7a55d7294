/*
 * Reports a page view whenever the page is about to enter and turns its scroll events into depth
 * reports. The last logged step and the deep-read flag belong to one call of the composable and
 * are not reset on entry, so coming back to the same instance counts as a new view but not as a
 * new deep read.
 */
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { newDepthSteps, scrollDepth } from '@/shell/page/scrollDepth'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { reportAll } from '@/shell/reports'

/** Reports page views and scroll depth to analytics. Returns the page's scroll listener. */
export function useReadingReports(id: string, title: () => string) {
  let loggedDepth = 0
  let isDeepReadReported = false

  usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen(`adDetail_${id}`)
      reportAll('PageView', { page: 'adDetail', id })
    },
  })

  return ({ target }: Event) => {
    // Ignores scroll events of nested scrollers; the target itself has to match `.page-content`.
    if (!(target instanceof Element) || !target.matches('.page-content')) return
    const depth = scrollDepth(target)
    if (depth > 50 && !isDeepReadReported) {
      isDeepReadReported = true
      reportAll('pageReviewDeep', { page: 'adDetail', id })
    }
    for (const step of newDepthSteps(depth, loggedDepth)) {
      loggedDepth = step
      void $firebaseLogEvent('adDscroll', `${id}_${title()}_${step}`)
    }
  }
}
