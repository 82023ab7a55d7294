/*
 * Runs the article page on top of the record from useArticleRecord: it previews comments, leads on
 * to the discussion, follows links and shares. A change of article starts the preview and, once
 * the page has settled, followState, which leaves an expired article or goes on to the requested
 * floor. The preview, the discussion and sharing all depend on published, which is null in every
 * other state, so they do nothing for an article that can't be read.
 */
import { computed, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import { launchLink } from '@/base/launchLink'
import { getDiscussionComments } from '@/backend/endpoints/discussion'
import type { Article } from '@/backend/endpoints/homeContent'
import { shortLink } from '@/backend/endpoints/shortLinks'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { linkRule } from '@/navigation/links/linkRules'
import { $alert, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { shareOrCopy } from '@/shell/dialogs/shareOrCopy'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { reportAll } from '@/shell/reports'
import { loginScreenOpen } from '@/shell/router/screens'
import { dropQuery } from '@/shell/router/views'
import { toThread } from '../discussion/threads'
import { useReactions } from '../discussion/useReactions'
import { resolveLink, type ArticleLink } from './articleRules'
import { t } from './texts'
import { useArticleRecord } from './useArticleRecord'

/** `floorTag` is the floor that a notification was about: the page passes straight on to it, once. */
export function useArticle(adId: string, floorTag?: string) {
  const store = useAppStore()
  const page = usePageNavigation()
  const { view } = usePageEvents()
  const { article, published, waiting, failure, load } = useArticleRecord(adId)
  // Undefined until the article is loaded, and also for one that isn't published or has no
  // discussion.
  const discussionId = computed(() => published.value?.Discussion?.Id)

  async function readPreview() {
    if (discussionId.value === undefined) return []
    const { Comments } = dataOf(await getDiscussionComments(discussionId.value, { OrderBy: 1, MaxCount: 3 }))
    return listOf(Comments).map(toThread)
  }

  const preview = useLoad(readPreview, [], { immediate: false })
  // The discussion's id comes with the article, so the preview can't load earlier. A change of
  // sign-in reads the comments again.
  watch([article, () => store.loginStatus], preview.load)
  watch(article, () => page.whenSettled(followState))

  function followState() {
    const state = article.value?.state
    // Only expiry is dealt with here, as useArticleRecord itself leaves the page for the missing
    // and removed states.
    if (state === 'expired') {
      const alert = {
        alertTitle: t('AdDetail.ExpiredTitle'),
        alertText: t('AdDetail.ExpiredContent'),
        confirmButton: t('AdDetail.ExpiredConfirmButton'),
      }
      $alert(alert, page.back)
    } else if (floorTag && discussionId.value !== undefined) {
      dropQuery(view.value)
      goDiscussion({ floorTag })
      // Cleared so that a later change of article doesn't open the floor again. It is used up even
      // if goDiscussion led to the login screen.
      floorTag = undefined
    }
  }

  function goDiscussion(query: { floorTag?: string } = {}) {
    // The sign-in is checked first, so a signed-out user gets the login screen whether or not the
    // article has a discussion.
    if (!store.loginStatus) void loginScreenOpen()
    else if (discussionId.value !== undefined) page.open('discussion', { id: discussionId.value }, { query })
  }

  function goLinkRulePage(written: ArticleLink) {
    const link = resolveLink(written)
    // A link with neither a code, a web address nor a known prefix ends here, before the event is
    // logged.
    if (!link) return
    void $firebaseLogEvent('ADD_內部點擊', `${adId}_${link.code}_${link.params}`)
    void linkRule(link.code, { params: link.params, entryPoint: `adDetail_${adId}`, trusted: true })
  }

  function clickBodyLink(link: ArticleLink) {
    reportAll('addetailClick', { adId, action: '內文連結' })
    goLinkRulePage(link)
  }

  function clickBottomButton({ n, link_type, link }: NonNullable<Article['Links']>[number]) {
    // The fallback is applied before String, because String(null) is the text "null", which
    // resolveLink would take for a code.
    goLinkRulePage({ code: String(link_type ?? ''), params: link ?? '' })
    reportAll('addetailClick', { adId, action: '底部按鈕', button: n })
    void $firebaseLogEvent('adDetail', `adD_${adId}_${n}`)
  }

  const { run: goShare } = useAction(
    async () => {
      if (!published.value) return
      const { ShortLink } = dataOf(await shortLink({ url: launchLink('adDetail', { id: published.value.BdId }) }))
      reportAll('addetailClick', { adId, action: '分享', button: '分享' })
      // The share step is returned, not run here, so it starts only after the short link has been
      // fetched and the click reported.
      return () => shareOrCopy({ text: t('AdDetail.SharingTitle'), url: ShortLink })
    },
    { spinner: true, errors: { default: $disconnectionShowToast } },
  )

  // The threads are passed as a function, so that each use sees the current preview and not the
  // empty list from the start.
  const clickReact = useReactions(
    () => preview.data.value,
    () => {
      // A reading under way is started over, as its answer may predate the reaction. Otherwise a
      // copy of the array is assigned, which Vue takes as a change even though the threads in it
      // are the same.
      if (preview.waiting.value) void preview.load()
      else preview.data.value = [...preview.data.value] // an unnoticed reading then starts again
    },
  )
  return {
    article,
    published,
    waiting,
    failure,
    load,
    preview,
    clickReact,
    goDiscussion,
    clickBodyLink,
    clickBottomButton,
    goShare,
  }
}
