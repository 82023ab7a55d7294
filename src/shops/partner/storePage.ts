/*
 * Reads partner stores page by page and turns them into list rows, for both the list and the
 * search. The caller supplies the filter and position through `prepare`, which is asked again for
 * each page.
 */
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { brellanStore, type PartnerStore, type PartnerStoreQuery } from '@/backend/endpoints/partnerStores'
import { dataOf } from '@/backend/http'
import { byOffset } from '@/shell/page/usePagedLoad'
import { distanceText, type Place } from '../distance'
import type { StoreSummary } from '../list/storeSummary'
import { t } from './texts'

const pageSize = 20

/**
 * Passes the distance on as it is, so a store at 0 reads "0m", unlike an official one.
 */
const toSummary = (store: PartnerStore): StoreSummary => ({
  id: store.Id,
  picture: store.ImageUrl,
  name: store.Name,
  description: store.Description || t('CommunityStoreList.NoDesc'),
  distance: distanceText(store.Distance),
})

type Filter = Pick<PartnerStoreQuery, 'KeyWord' | 'Sort' | 'CategoryId' | 'AreaId'>

/** Reads a page of partner stores, for `usePagedLoad`. */
export const storePage = (prepare: () => Promise<{ filter: Filter; position: Place }>) =>
  byOffset(pageSize, async (Offset, MaxCount) => {
    // Outside the `try`, so a failure to prepare isn't reported as a failed request for stores.
    const { filter, position } = await prepare()
    try {
      const answer = await brellanStore({
        ...filter,
        'Location.Latitude': position.Latitude,
        'Location.Longitude': position.Longitude,
        'Page.Offset': Offset,
        'Page.MaxCount': MaxCount,
      })
      return listOf(dataOf(answer).Stores).map(toSummary)
    } catch (error) {
      // Reported here and then thrown again, because the paged list has to learn of the failure
      // too.
      void $firebaseSetCurrentScreen('社區特約商家取得失敗')
      throw error
    }
  })
