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
 * Loads a list page by page. `read` gets no cursor for the first page, and the number of rows before the page. The cursor
 * moves only after a success. `load` starts over, `reload` keeps the length of the list, and both drop a running request.
 * The result is reactive, to be passed whole to `PagedList`.
 */
export function usePagedLoad<Item, Cursor>(
  read: (cursor: Cursor | undefined, rowsBefore: number) => Promise<ListPage<Item, Cursor>>,
  { id, ...options }: PagedOptions<Item> = {},
) {
  type Rows = ListPage<Item, Cursor> & { items: Item[] }

  /** Lists from servers may have null entries. */
  async function readRows(cursor?: Cursor, rowsBefore = 0): Promise<Rows> {
    const page = await read(cursor, rowsBefore)
    return { ...page, items: listOf(page.items) }
  }

  const readAfter = ({ items: rows, next }: Rows) => readRows(next ?? undefined, rows.length)

  function append({ items: rows, next }: Rows, page: Rows): Rows {
    const known = new Set(rows.map((row) => id?.(row)))
    return {
      items: page.replace ? page.items : rows.concat(page.items.filter((row) => !id || !known.has(id(row)))),
      next: page.next === next ? null : page.next, // a repeated cursor would cause an endless loop
    }
  }

  const hasNext = ({ next }: Rows) => (next ?? '') !== ''

  async function readLength(length: number) {
    let rows = await readRows()
    while (rows.items.length < length && hasNext(rows)) rows = append(rows, await readAfter(rows))
    return rows
  }

  const more = useLatestRequest(options.onError)
  const { data, ...first } = useLoad<Rows>(
    async (isReload): Promise<Rows> => {
      more.cancel()
      const rows = await readLength(isReload ? data.value.items.length : 0)
      more.cancel() // asked for behind the old rows
      return rows
    },
    { items: [], next: null },
    options,
  )
  const items = computed({
    get: () => data.value.items,
    set: (changed) => (data.value = { ...data.value, items: changed }),
  })
  const hasMore = computed(() => hasNext(data.value))

  async function loadMore() {
    if (!hasMore.value || first.waiting.value || more.waiting.value || more.failIfOffline()) return
    await more.send(
      () => readAfter(data.value),
      (page) => (data.value = append(data.value, page)),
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
