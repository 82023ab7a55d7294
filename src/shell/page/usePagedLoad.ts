import { computed, reactive } from 'vue'
import { listOf } from '@/base/data'
import { useLatestRequest, useLoad, type LoadOptions } from './useLoad'

export interface ListPage<Item, Cursor> {
  items: Item[] | null | undefined
  /** The cursor of the next page: an offset, a page token, the last id. Null, undefined or "" ends the list. */
  next: Cursor | null | undefined
  /** The items are the whole list so far, and replace it. */
  replace?: boolean
}

interface PagedOptions<Item> extends LoadOptions {
  /** A row's unique id: used as its `key`, and to drop duplicates when a later page repeats the row. */
  id?: (item: Item) => string | number
}

export type PagedLoad<Item> = ReturnType<typeof usePagedLoad<Item, unknown>>

/**
 * Loads a list page by page; `read` gets no cursor for the first. The cursor moves only after a success, and `load`
 * starts over and drops any running request. The result is reactive, to be passed whole to `PagedList`.
 */
export function usePagedLoad<Item, Cursor>(
  read: (cursor: Cursor | undefined) => Promise<ListPage<Item, Cursor>>,
  { id, ...options }: PagedOptions<Item> = {},
) {
  /** Lists from servers may have null entries. */
  const readRows = async (cursor?: Cursor) => {
    const page = await read(cursor)
    return { ...page, items: listOf(page.items) }
  }
  const more = useLatestRequest(options.onError)
  const { data, ...first } = useLoad<ListPage<Item, Cursor>>(
    () => {
      more.cancel()
      return readRows()
    },
    { items: [], next: null },
    options,
  )
  const items = computed({
    get: () => data.value.items ?? [],
    set: (changed) => (data.value = { ...data.value, items: changed }),
  })
  const hasMore = computed(() => (data.value.next ?? '') !== '')

  function withoutRepeats(rows: Item[]) {
    if (!id) return rows
    const known = new Set(items.value.map(id))
    return rows.filter((row) => !known.has(id(row)))
  }

  async function loadMore() {
    if (!hasMore.value || first.waiting.value || more.waiting.value || more.failIfOffline()) return
    const cursor = data.value.next ?? undefined
    await more.send(
      () => readRows(cursor),
      (page) => {
        data.value = {
          items: page.replace ? page.items : items.value.concat(withoutRepeats(page.items)),
          next: page.next === cursor ? null : page.next, // a repeated cursor would cause an endless loop
        }
      },
    )
  }

  return reactive({ ...first, id, items, hasMore, waitingMore: more.waiting, failureMore: more.failure, loadMore })
}

type Rows<Item> = Promise<Item[] | null | undefined>

/** For hosts that page by offset, counted from 0. A page with fewer than `size` rows is the last. */
export const byOffset =
  <Item>(size: number, read: (offset: number, size: number) => Rows<Item>) =>
  async (offset = 0): Promise<ListPage<Item, number>> => {
    const items = (await read(offset, size)) ?? []
    return { items, next: items.length < size ? null : offset + items.length }
  }

/** For endpoints without an offset, which always start at the first row: each request asks for `step` more rows. */
export const byGrowingCount =
  <Item>(step: number, read: (count: number) => Rows<Item>) =>
  async (count = step): Promise<ListPage<Item, number>> => {
    const items = (await read(count)) ?? []
    return { items, next: items.length < count ? null : count + step, replace: true }
  }
