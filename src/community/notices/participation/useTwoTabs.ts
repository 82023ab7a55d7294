import { ref } from 'vue'
import type { PageName } from '@/base/pagePaths'
import { usePageEvents } from '@/shell/page/usePageEvents'

export type TabIndex = 0 | 1

/** A page two levels back is rebuilt on return, so its tab is kept here. */
const lastTabs = new Map<PageName, TabIndex>()

/** The current one of a page's two tabs: the route's on the way in, the last one on the way back. */
export function useTwoTabs(page: PageName, routeTab?: string) {
  const tab = ref<TabIndex>(routeTab === '1' ? 1 : 0)
  usePageEvents({
    pageBeforeIn({ direction }) {
      if (direction === 'backward') tab.value = lastTabs.get(page) ?? tab.value
    },
    pageBeforeOut: () => lastTabs.set(page, tab.value),
  })
  return tab
}

export const twoTabs = (first: string, second: string): { id: TabIndex; label: string }[] => [
  { id: 0, label: first },
  { id: 1, label: second },
]
