import { ref } from 'vue'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { routerOf } from '@/shell/router/views'

export type TabIndex = 0 | 1

/** A page two levels back is rebuilt on return, so its tab is kept here, by its place in the history. */
const lastTabs = new Map<number, TabIndex>()

/** The current one of a page's two tabs: the route's on the way in, the last one on the way back. */
export function useTwoTabs(routeTab?: string) {
  const tab = ref<TabIndex>(routeTab === '1' ? 1 : 0)
  let place = 0
  usePageEvents({
    pageBeforeIn({ direction }) {
      place = routerOf('main').history.length
      if (direction === 'backward') tab.value = lastTabs.get(place) ?? tab.value
    },
    pageBeforeOut: () => lastTabs.set(place, tab.value),
  })
  return tab
}

export const twoTabs = (first: string, second: string): { id: TabIndex; label: string }[] => [
  { id: 0, label: first },
  { id: 1, label: second },
]
