/*
 * Serves three quiz lists that differ only in the status they ask the host for, together with the
 * key of the list on show. A watcher on that key starts a list the first time it is chosen, and
 * the immediate run starts `All`. Each list keeps its own paging, so switching back finds the
 * pages already loaded.
 */
import { computed, ref, watch } from 'vue'
import { quizList } from '@/backend/endpoints/quizzes'
import { dataOf } from '@/backend/http'
import { quizRead } from '@/backend/live/stationUnread'
import { listOf } from '@/base/data'
import { succeeded } from '@/device/platform'
import { usePagedLoad } from '@/shell/page/usePagedLoad'

const kinds = {
  All: { Status: 1, screen: '住戶問答-全部問答列表' },
  InProgress: { Status: 2, screen: '住戶問答-投票中列表' },
  Finish: { Status: 3, screen: '住戶問答-已結束列表' },
}
export type QuizListKey = keyof typeof kinds
export type QuizLists = ReturnType<typeof useQuizLists>['lists']

const minimumRefreshMs = 2000

function useQuizList(key: QuizListKey) {
  let handleMs = 0
  let isStarted = false

  const list = usePagedLoad(
    async (PageToken: string = '') => {
      const query = { Status: kinds[key].Status, MaxCount: 10, PageToken }
      const { Quizzes, Pagination } = dataOf(await quizList(query, { handleMs: PageToken ? 0 : handleMs }))
      // A null `next` stands for the last page, whatever token the answer carries.
      return { items: listOf(Quizzes), next: Pagination?.HasNextPage ? Pagination.NextPageToken : null }
    },
    { immediate: false, id: ({ Id }) => String(Id) },
  )

  function start() {
    // Later visits to the list don't load again; `refresh` does.
    if (!isStarted) void list.load()
    isStarted = true
  }

  async function refresh() {
    // Only the request without a page token gets this value; following pages are sent with 0.
    handleMs = minimumRefreshMs
    await list.load()
    handleMs = 0
  }

  return { list, start, refresh }
}

/** The three quiz lists, each loaded when it is first shown. Also clears the station's unread mark. */
export function useQuizLists() {
  const lists = { All: useQuizList('All'), InProgress: useQuizList('InProgress'), Finish: useQuizList('Finish') }
  const current = ref<QuizListKey>('All')
  watch(current, (key) => lists[key].start(), { immediate: true })
  void succeeded(quizRead())

  return { lists, current, screenName: computed(() => kinds[current.value].screen) }
}
