import { listOf } from '@/base/data'
import { committeeComitteeArticleList, type CommitteeArticle } from '@/backend/endpoints/committee'
import { dataOf } from '@/backend/http'
import type { ListPage } from '@/shell/page/usePagedLoad'

/** The ids of the articles shown so far, and the server's total when the last of them came. */
export interface ArticleCursor {
  ids: string[]
  total: number
}
export type ArticlePage = ListPage<CommitteeArticle, ArticleCursor>

const pageSize = 10

export const idOf = ({ Id }: CommitteeArticle) => String(Id)

export async function readArticles(query: Parameters<typeof committeeComitteeArticleList>[0]) {
  const data = dataOf(await committeeComitteeArticleList(query))
  return { articles: listOf(data.Articles), total: data.Total || 0 }
}

/**
 * The next page of a type; 0 is all types. Newly published articles shift the offsets, so a full page of articles
 * that are listed already is requested again, larger.
 */
export async function readArticlePage(
  typeId: number,
  cursor: ArticleCursor = { ids: [], total: 0 },
  Quantity = pageSize,
): Promise<ArticlePage> {
  const { articles, total } = await readArticles({
    ...(typeId && { MainTypeId: typeId }),
    Quantity,
    Skip: cursor.ids.length,
  })
  const items = articles.filter((article) => !cursor.ids.includes(idOf(article)))
  if (articles.length < Quantity) return { items, next: null }
  if (items.length) return { items, next: { ids: [...cursor.ids, ...items.map(idOf)], total } }
  return readArticlePage(typeId, cursor, Math.max(Math.abs(total - cursor.total), Quantity) + pageSize)
}
