/*
 * Loads one article, gives it a state and acts on that state. The reading attaches the state to
 * the article, published passes on only a readable one, and a watcher leaves the page when there
 * is nothing to show.
 */
import { computed, watch } from 'vue'
import { listOf } from '@/base/data'
import { appGetAdDetail } from '@/backend/endpoints/homeContent'
import { dataOf, errorCode } from '@/backend/http'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { articleState } from './articleRules'
import { t } from './texts'

/** Loads an article on entry, and leaves the page again if the article is gone or the phone is offline. */
export function useArticleRecord(adId: string, stateOf = articleState) {
  const page = usePageNavigation()
  // A truthy result of backIfOffline skips load, so a page that is being left sends no request.
  usePageEvents({ pageBeforeIn: () => page.backIfOffline(600) || load() })

  async function read() {
    try {
      const article = dataOf(await appGetAdDetail(adId))
      // The state is worked out once per reading: an article that falls due while it is open keeps
      // its state until the next load.
      return { ...article, Links: listOf(article.Links), state: stateOf(article, Date.now()) }
    } catch (error) {
      // This error becomes a state like the others, so that leaveIfGone can handle it. Other
      // errors are passed on to useLoad.
      if (errorCode(error) === 404001) return { state: 'missing' } as const
      throw error
    }
  }

  const {
    data: article,
    waiting,
    failure,
    load,
  } = useLoad(read, null, {
    immediate: false,
    reloads: false, // the state of an article can lead away from it
    onError: () => page.backIfOffline(600),
  })
  const published = computed(() => (article.value?.state === 'published' ? article.value : null))

  function leaveIfGone() {
    const state = article.value?.state
    if (state === 'missing') page.toastAndBack(t('AdDetail.ContentsNotExists'), 600)
    else if (state === 'removed') page.toastAndBack(t('AdDetail.ContentsRemoved'), 800)
  }
  watch(article, () => page.whenSettled(leaveIfGone))

  return { article, published, waiting, failure, load }
}
