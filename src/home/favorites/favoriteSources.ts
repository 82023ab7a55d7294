/*
 * Brings two kinds of favourites, services and articles, into one shape, so that useFavorites can
 * treat them alike. Each source reads its list from its own endpoint and maps every row to a
 * Favorite, whose open and save functions hold on to the ids which that endpoint expects. A caller
 * therefore needs neither the ids nor the differences between the two endpoints.
 */
import { EnvConfig } from '@/base/env'
import { committeeAddToFavorites, committeeFavorite } from '@/backend/endpoints/committee'
import { accountGetAccountFavoriteService, accountUpdateAccountFavoriteService } from '@/backend/endpoints/services'
import { listFrom, url } from '@/backend/http'
import { articleAddress } from '@/home/informationStation/articles/openArticle'
import { Browser } from '@/navigation/browser/browser'
import { openPage } from '@/shell/router/views'
import { t } from './texts'

/** A saved service or article. */
export interface Favorite {
  /**
   * Text in both sources; useFavorites drops removed items from its list by this id.
   */
  id: string
  title: string
  picture: string
  /**
   * Set for articles only, as the text below is for services only.
   */
  tag?: string
  text?: string
  isWithdrawn: boolean
  /** The analytics label for opening it. */
  label: string
  open: () => unknown
  /** Adds it to the favourites or removes it; rejects on failure. */
  save: (isKept: boolean) => Promise<unknown>
}

export interface FavoriteSource {
  /** The prefix of analytics labels. */
  name: string
  /**
   * A failed request rejects, and the caller has to deal with it.
   */
  read: () => Promise<Favorite[]>
  /** Opens the place where such things can be found. */
  explore: () => unknown
}

export const savedServices: FavoriteSource = {
  name: 'service',
  read: async () =>
    listFrom(await accountGetAccountFavoriteService()).map(({ ServiceId, ...service }) => ({
      id: String(ServiceId),
      title: service.ServiceTitle,
      picture: service.ImageFile,
      text: service.ServiceDesc,
      isWithdrawn: !service.IsCheck,
      label: `s_id=${ServiceId}`,
      open: () => Browser(EnvConfig.ECommerceWebURI + url`category/-1/${ServiceId}`),
      // IsCheck has another meaning here than in the list: there a false value marks the service
      // as withdrawn, here it removes the favourite.
      save: (IsCheck) => accountUpdateAccountFavoriteService({ ServiceId, IsCheck }),
    })),
  explore: () => Browser(`${EnvConfig.ECommerceWebURI}serviceList`),
}

export const savedArticles: FavoriteSource = {
  name: 'content',
  // An article has two ids: KeepId identifies the saved row, while NewsId is used to open the
  // article and to save or remove it.
  read: async () =>
    listFrom(await committeeFavorite()).map(({ NewsId, KeepType, ...article }) => ({
      id: String(article.KeepId),
      title: article.Title,
      picture: article.TitleImg,
      tag: article.TypeName,
      isWithdrawn: !article.IsCheck,
      label: `newsDetail_${NewsId}`,
      open: () => Browser(articleAddress(NewsId), { title: t('Favorites.InAppBrowserTitle') }),
      // This endpoint takes 1 or 0 where the one for services takes a boolean.
      save: (isKept) => committeeAddToFavorites({ KeepType, KeepIndex: NewsId, IsCheck: isKept ? 1 : 0 }),
    })),
  explore: () => openPage('informationStation', { tab: '1' }, { animate: false }),
}
