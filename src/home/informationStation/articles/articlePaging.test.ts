/*
 * Checks how readArticlePage goes on after the articles already listed when new ones have appeared
 * at the top meanwhile. The mocked endpoint serves slices of a published list, and the tests look
 * at the new items, the next cursor and the page sizes asked for. A null cursor means that the end
 * is reached.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { committeeComitteeArticleList } from '@/backend/endpoints/committee'
import { responseWith } from '@/backend/fakeBackEnd'
import { readArticlePage } from './articlePaging'

vi.mock('@/backend/endpoints/committee')

const numbers = (from: number, count: number) => Array.from({ length: count }, (_, index) => from + index)
/**
 * Articles 1 to 20 are listed already, out of the 25 that the server counted at that time.
 */
const cursor = { ids: numbers(1, 20).map(String), total: 25 }
const quantities = () => vi.mocked(committeeComitteeArticleList).mock.calls.map(([{ Quantity }]) => Quantity)

/**
 * Acts as the server: newest first, cut by Skip and Quantity, with the present total.
 */
function publish(ids: number[]) {
  vi.mocked(committeeComitteeArticleList).mockImplementation(({ Skip = 0, Quantity = 0 }) => {
    const Articles = ids.slice(Skip, Skip + Quantity).map((Id) => ({ Id }))
    return Promise.resolve(responseWith({ Articles, Total: ids.length }) as never)
  })
}

beforeEach(() => vi.resetAllMocks())

// Two new articles shift the rest, so skipping 20 yields 19 to 28. Of these, 19 and 20 are known,
// which leaves 8 new ones and 28 listed.
it('continues after the listed articles, and drops those that new ones have pushed down', async () => {
  publish([100, 101, ...numbers(1, 40)])
  const { items, next } = await readArticlePage(0, cursor)
  expect(items?.map(({ Id }) => Id)).toEqual(numbers(21, 8))
  expect(next?.ids).toHaveLength(28)
  expect(committeeComitteeArticleList).toHaveBeenCalledExactlyOnceWith({ Quantity: 10, Skip: 20 })
})

// The total has grown from 25 to 37, so the first page holds 9 to 18, all known. The second asks
// for 10 + 12 = 22, gets 9 to 25 and thereby reaches the end.
it('asks for a larger page when a full one holds nothing new', async () => {
  publish([...numbers(100, 12), ...numbers(1, 25)])
  const { items, next } = await readArticlePage(3, cursor)
  expect([items?.map(({ Id }) => Id), next, quantities()]).toEqual([numbers(21, 5), null, [10, 22]])
})

// Skipping 20 of 21 leaves just article 20, which is known. One article is less than the 10 asked
// for, so nothing can follow and no second request is sent.
it('ends on a short page that holds nothing new', async () => {
  publish([100, ...numbers(1, 20)])
  expect(await readArticlePage(3, cursor)).toEqual({ items: [], next: null })
  expect(quantities()).toEqual([10])
})

// The first 10 articles fill the page but are all known, so a larger one is asked for. The same 10
// fall short of 35, which ends the paging.
it('still enlarges the page when the server sends no total', async () => {
  const Data = { Articles: numbers(1, 10).map((Id) => ({ Id })) }
  const answer = responseWith(Data) as never
  vi.mocked(committeeComitteeArticleList).mockResolvedValueOnce(answer).mockResolvedValueOnce(answer)
  expect(await readArticlePage(3, cursor)).toEqual({ items: [], next: null })
  expect(quantities()).toEqual([10, 35])
})
