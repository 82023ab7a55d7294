import { ref, watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { usePageEvents, type PageEvent } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { setSelectedCommunityByQuery } from '@/shell/router/communityByRoute'
import { isJoinedCommunity } from '@/shell/router/guards'
import { openPageByText, routerOf } from '@/shell/router/views'
import { t } from './texts'

interface Options {
  /** Keeps the route's query when the page is rebuilt for another community. */
  keepQuery: boolean
  onBeforeIn: (event: PageEvent, communityId: string) => void
  onAfterIn: (event: PageEvent) => void
}

/**
 * Binds a page to one community for its whole life: the route's, else the one selected when the page first comes in.
 * The handlers run only while that community is the selected one. After a switch, the page is rebuilt.
 */
export function useToolCommunity({ keepQuery, onBeforeIn, onAfterIn }: Options) {
  const store = useAppStore()
  const page = usePageNavigation()
  /** Empty until the page comes in, and for good if the member doesn't belong to the route's community. */
  const communityId = ref('')
  const isSelected = () => communityId.value === store.selectedCommunity?.id
  const leave = () => page.toastAndBack(t('General.CommunityNotActivated'))

  const { isInFront, view } = usePageEvents({
    pageBeforeIn(event) {
      const route = routerOf(view.value).currentRoute
      setSelectedCommunityByQuery(route)
      const selected = store.selectedCommunity?.id
      if (!selected || selected !== (route.query.comId || route.params.comId || selected)) return leave()
      communityId.value ||= selected
      if (isSelected()) onBeforeIn(event, selected)
    },
    pageAfterIn: (event) => isSelected() && onAfterIn(event),
  })

  function rebuild() {
    const comId = store.selectedCommunity?.id
    const { name, query, params } = routerOf(view.value).currentRoute
    const named = query.comId || params.comId
    if (named && !isJoinedCommunity(named)) return // `leaveFormerHomes` closes it
    if (!comId) return leave()
    void openPageByText(
      name,
      { comId }, // a tab or a record's id belongs to the old community
      { query: keepQuery ? { ...query, comId: '' } : {}, view: view.value, reloadCurrent: true, animate: false },
    )
  }

  // A covered page waits until it is in front again.
  watch(
    () => isInFront.value && communityId.value !== '' && !isSelected(),
    (isOutdated) => isOutdated && page.whenSettled(rebuild),
  )

  return communityId
}
