/*
 * Reads committee articles, their types and the member's saved articles, and switches a favourite
 * on or off. Nothing is cached here, so after a change the saved list has to be fetched again. The
 * saved list is read with the member client, but the change goes out through the device client.
 */
import { apiRequest } from '../hosts'
import type { Id } from '../http'

const { member, device, open } = apiRequest

export interface CommitteeArticle {
  Id: Id
  Title: string
  Title_img: string
  MainTypeId: number
  MainTypeName: string
  SubTypeId: number
  SubTypeName: string
  AbstractNote: string
}

/**
 * `MainTypeId` is the value that the article list takes as its filter.
 */
interface ArticleType {
  MainTypeId: number
  MainTypeName: string
  SortIdx: number
}

export interface SavedArticle {
  KeepId: Id
  KeepType: Id
  NewsId: Id
  TypeName: string
  TitleImg: string
  Title: string
  /** False when the article is withdrawn. */
  IsCheck: boolean
}

/**
 * Pages by offset: `Quantity: 10, Skip: 20` asks for the 21st to the 30th article.
 */
export const committeeComitteeArticleList = (query: {
  Quantity?: number
  Skip?: number
  MainTypeId?: number
  IsMarquee?: boolean
}) => device.get<{ Articles: CommitteeArticle[]; Total: number }>('/Committee/ComitteeArticleList', query)
export const committeeAllTypes = () => open.get<{ MainTypes: ArticleType[] }>('/Committee/AllTypes')

export const committeeFavorite = () => member.get<SavedArticle[]>('/Committee/Favorite')
/** `IsCheck` 1 adds the article to the favourites, 0 removes it. */
export const committeeAddToFavorites = (body: { KeepType: Id; KeepIndex: Id; IsCheck: 0 | 1 }) =>
  device.put('/Committee/AddToFavorites', body, { resends: true })
