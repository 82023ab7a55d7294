/*
 * Drives `usePagedLoad` through a fake server whose answers the test releases by hand, so that
 * requests can overlap, fail or finish in the wrong order. `calls` keeps the requests in the order
 * they were sent, and a test names a request by its index there. The later tests use readers that
 * answer at once, and check which offsets and counts were asked for.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { reloadPages } from './useLoad'
import { byGrowingCount, byOffset, usePagedLoad, type ListPage } from './usePagedLoad'

/** Lets the test answer the requests in any order. */
function server() {
  const calls: { cursor?: string; answer: (page: ListPage<string, string>) => void; fail: (error: Error) => void }[] =
    []
  const read = (cursor?: string) =>
    new Promise<ListPage<string, string>>((answer, fail) => calls.push({ cursor, answer, fail }))
  // Waits until the list has taken in the page, so a test can check it right after.
  function answer(call: number, items: string[] | null, next?: string) {
    calls[call]?.answer({ items, next })
    return flushPromises()
  }
  return { calls, read, answer }
}

it('asks for one page at a time, and for the same page again after a failure', async () => {
  const { calls, read, answer } = server()
  const list = usePagedLoad(read)
  await answer(0, ['a'], 'second')
  void list.loadMore()
  // Sends nothing, since the first call is still waiting: the failure below belongs to request 1,
  // and the next request is number 2.
  void list.loadMore()
  calls[1]?.fail(new Error('no answer'))
  await flushPromises()
  expect(list).toMatchObject({ items: ['a'], failure: null, failureMore: 'failed' })

  void list.loadMore()
  // Null items count as an empty page, and an empty cursor ends the list, so the `loadMore` below
  // adds no fourth request.
  await answer(2, null, '')
  void list.loadMore()
  expect(list).toMatchObject({ items: ['a'], hasMore: false, failureMore: null })
  expect(calls.map(({ cursor }) => cursor)).toEqual([undefined, 'second', 'second'])
})

it.each(['reload', 'new key'])('drops a running request on a %s', async (cause) => {
  const { read, answer } = server()
  const community = ref('1')
  const list = usePagedLoad(read, { key: () => community.value })
  await answer(0, ['old 1'], 'second')
  void list.loadMore()
  if (cause === 'reload') void list.load()
  else community.value = '2'
  await flushPromises()
  // A reload leaves the old rows in place until the new ones arrive; a new key empties the list at
  // once.
  expect(list.items).toEqual(cause === 'reload' ? ['old 1'] : [])
  await answer(2, ['new 1'])
  // Request 1 was dropped but still answers, after its successor. Its row and its cursor must not
  // reach the list.
  await answer(1, ['old 2'], 'third')
  expect(list).toMatchObject({ items: ['new 1'], hasMore: false, waitingMore: false })
})

it('drops repeated rows, and ends when the host repeats its cursor', async () => {
  const { read, answer } = server()
  const list = usePagedLoad(read, { id: (row) => row })
  await answer(0, ['a', 'b'], 'second')
  void list.loadMore()
  // Row "b" is already known by its id. The cursor "second" is the one that asked for this page,
  // so `append` turns it into null.
  await answer(1, ['b', 'c'], 'second')
  expect(list).toMatchObject({ items: ['a', 'b', 'c'], hasMore: false })
})

it('keeps its length when pages reload after a lost write, and starts over on a pull', async () => {
  const rows = Array.from({ length: 70 }, (_, row) => row)
  const read = vi.fn((from: number, count: number) => Promise.resolve(rows.slice(from, from + count)))
  const list = usePagedLoad(byOffset(20, read), { id: String })
  await flushPromises()
  await list.loadMore()
  await list.loadMore()
  // Three pages of 20 make 60 rows. With the first row gone, the reload must read all three pages
  // again, as every row has moved up by one.
  rows.shift()
  read.mockClear()
  reloadPages()
  await flushPromises()
  expect(list.items).toEqual(rows.slice(0, 60))
  expect(read.mock.calls.map(String)).toEqual(['0,20', '20,20', '40,20'])

  reloadPages()
  read.mockRejectedValueOnce(new Error('no answer'))
  await flushPromises()
  // A reload that fails leaves the rows as they were.
  expect(list.items).toHaveLength(60)
  await list.load()
  expect(list.items).toHaveLength(20)
})

const rows = [1, 2, 3, 4, 5]
/**
 * Both cases below share this mock, so each clears its calls first.
 */
const asked = vi.fn((from: number, count: number) => Promise.resolve(rows.slice(from, from + count)))

it.each([
  ['offset', byOffset(2, asked), ['0,2', '2,2', '4,2']],
  ['growing count', byGrowingCount(2, (count) => asked(0, count)), ['0,2', '0,4', '0,6']],
])('pages by %s until a short page', async (_, read, requests) => {
  asked.mockClear()
  const list = usePagedLoad(read)
  await flushPromises()
  // Two of the four tries send a request. By offset, the third page has 1 row instead of 2; by
  // growing count, the third answer has 5 rows instead of 6. Either one ends the list.
  for (let tries = 0; tries < 4; tries++) await list.loadMore()
  expect([list.items, asked.mock.calls.map(String)]).toEqual([rows, requests])
})
