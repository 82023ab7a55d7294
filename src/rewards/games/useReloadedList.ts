import type { Page } from '@/backend/http'
import { usePagedLoad, type ListPage } from '@/shell/page/usePagedLoad'

const pageSize = 20

/** A paged list that a reload keeps at its length, so that nobody loses their place by opening a row. */
export function useReloadedList<Item>(
  read: (page: Page) => Promise<Item[]>,
  options: { id: (item: Item) => string; key?: () => unknown },
) {
  let startsOver = false
  const list = usePagedLoad<Item, number>(
    async (cursor): Promise<ListPage<Item, number>> => {
      const pages = cursor === undefined && !startsOver ? Math.ceil(list.items.length / pageSize) : 1
      const Offset = cursor ?? 0
      const MaxCount = pageSize * Math.max(pages, 1)
      const items = await read({ MaxCount, Offset })
      return { items, next: items.length < MaxCount ? null : Offset + items.length }
    },
    { ...options, immediate: false },
  )

  /** For a pull: back to the first page. */
  function startOver() {
    startsOver = true
    const loading = list.load()
    startsOver = false
    return loading
  }

  return { list, startOver }
}
