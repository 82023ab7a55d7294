import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { reportAll } from '@/shell/reports'
import { newDepthMarks } from './articleRules'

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
    if (!(target instanceof Element) || !target.matches('.page-content')) return
    const depth = Math.round((target.scrollTop / (target.scrollHeight - target.clientHeight)) * 100)
    if (depth > 50 && !isDeepReadReported) {
      isDeepReadReported = true
      reportAll('pageReviewDeep', { page: 'adDetail', id })
    }
    for (const mark of newDepthMarks(depth, loggedDepth)) {
      loggedDepth = mark
      void $firebaseLogEvent('adDscroll', `${id}_${title()}_${mark}`)
    }
  }
}
