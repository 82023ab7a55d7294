/*
 * Keeps the list of a community's feedback cases across visits to the pages it opens. The page
 * sets `communityId` and then calls `enter` each time it appears, which loads an empty list and
 * refreshes a filled one. The notice store carries the chosen case to the detail page, and brings
 * back the sign that the form has sent one.
 */
import { ref } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { feedbackListRequest, type FeedbackItem } from '@/backend/endpoints/feedback'
import { listFrom } from '@/backend/http'
import { byOffset, usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useNoticeStore } from '../noticeStore'
import { isTypeHidden } from './feedbackTypes'

/** One page of cases. Those of a hidden type are dropped, but count for the paging. */
async function readCases(ComId: string, offset?: number) {
  const read = byOffset(10, async (Offset, MaxCount) =>
    listFrom(await feedbackListRequest({ ComId, Offset, MaxCount })),
  )
  // `next` comes from the rows before filtering, so a page can have few cases or none and still be
  // followed by another.
  const { items, next } = await read(offset)
  return { items: items?.filter(({ TypeId }) => !isTypeHidden(TypeId, ComId)), next }
}

export function useFeedbackList() {
  const page = usePageNavigation()
  const store = useNoticeStore()
  const communityId = ref('')
  const cases = usePagedLoad((offset?: number) => readCases(communityId.value, offset), {
    immediate: false,
    id: ({ Id }) => Id,
    onError: () => page.backIfOffline(),
  })
  /** What the form replaces when it sends a case. */
  let dataBeforeForm: object | undefined

  function enter() {
    void $firebaseSetCurrentScreen('feedback')
    // Compares the objects and not their content: the form puts in a new one when it sends.
    const isSent = dataBeforeForm && store.feedbackData !== dataBeforeForm
    // Forgotten at once, because `goFeedbackDetail` replaces the object too, and the way back from
    // a case would look like a sent form.
    dataBeforeForm = undefined
    if (page.backIfOffline()) return
    if (isSent) cases.items = [] // the new case is at the top
    void (cases.items.length ? cases.refresh() : cases.load())
  }

  function openForm() {
    dataBeforeForm = store.feedbackData
    page.open('feedbackAdd', { comId: communityId.value })
  }

  function goFeedbackDetail({ Id }: FeedbackItem) {
    store.feedbackData = { comId: communityId.value, detailId: String(Id) }
    page.open('feedbackDetail', { id: Id, comId: communityId.value })
  }

  return { communityId, cases, enter, openForm, goFeedbackDetail }
}
