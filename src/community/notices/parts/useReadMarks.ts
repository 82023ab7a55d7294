import { reactive } from 'vue'
import type { Id } from '@/backend/http'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { useNoticeStore } from '../noticeStore'

/** Returns whether an announcement was read from this list, so that its dot goes without a reload. */
export function useReadMarks() {
  const store = useNoticeStore()
  const readIds = reactive(new Set<string>())
  usePageEvents({
    pageBeforeIn: ({ direction }) => direction === 'backward' && readIds.add(store.annData.detailId),
  })

  return (id: Id) => readIds.has(String(id))
}
