import { ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import type { StoreSummary } from '../list/storeSummary'
import { getPosition } from './memberPosition'
import { storePage } from './storePage'

/** Searches at once for the keyword that a link brought. */
export function usePartnerSearch(keyword = '') {
  const page = usePageNavigation()
  const text = ref(keyword)
  const isUnsearch = ref(true)
  /** The keyword of the results, which further pages keep although the field may have changed. */
  let searched = ''
  /** The keyword that a retry repeats if the field has been emptied. */
  let lastTried = ''
  /** Counts what empties the list: searches and clearing. */
  const search = ref(0)
  const position = getPosition()

  const readPage = storePage(async () => ({ filter: { KeyWord: searched }, position: await position }))
  const stores = usePagedLoad(
    async (offset?: number) => {
      if (!searched) return { items: [], next: null }
      const started = search.value
      const result = await readPage(offset)
      if (!offset && !result.items?.length && started === search.value)
        void $firebaseLogEvent('特約搜尋空狀態', searched)
      return result
    },
    { id: ({ id }) => id, immediate: false, key: () => search.value },
  )

  function startSearch() {
    if (!text.value) return
    isUnsearch.value = false
    lastTried = text.value
    if (stores.failIfOffline()) return
    void $firebaseLogEvent('特約搜尋', text.value)
    searched = text.value
    search.value++
    void stores.load()
  }

  function retry() {
    text.value ||= lastTried
    startSearch()
  }

  function clearSearch() {
    text.value = searched = ''
    isUnsearch.value = true
    search.value++
  }

  /** Always leads to the list, also when a link opened this page. */
  function goBack() {
    if (page.cameFrom('appointedStoreList')) page.back()
    else page.open('appointedStoreList', {}, { reloadCurrent: true })
  }

  useBackKey(goBack)
  usePageEvents({ pageBeforeIn: () => $firebaseSetCurrentScreen('社區特約搜尋頁') })
  startSearch()

  return {
    text,
    isUnsearch,
    stores,
    search: startSearch,
    retry,
    clearSearch,
    goBack,
    goDetail: ({ id }: StoreSummary) => page.open('appointedStoreDetail', { id }),
  }
}
