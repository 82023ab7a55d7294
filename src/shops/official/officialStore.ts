/*
 * Adapts the official stores of the host to the shapes that the shared list and detail pages show.
 * `toSummary` makes a list row. `officialStore` makes the source of a detail page, whose `read`
 * needs a position before it asks the host, and whose rating calls go to the member's score
 * record.
 */
import { listOf } from '@/base/data'
import {
  getOfficialStores,
  getOfficialStoresScoreRecord,
  postOfficialStoresScoreRecord,
  putOfficialStoresScoreRecord,
  type OfficialStore,
  type OfficialStoreDetail,
} from '@/backend/endpoints/officialStores'
import { dataOf, type ApiResponse, type Id } from '@/backend/http'
import { getPosition } from '@/backend/services/position'
import { useAppStore } from '@/backend/store/appStore'
import type { Contact, RatingCalls, StoreDetail, StoreSource } from '../detail/storeDetail'
import { distanceText } from '../distance'
import type { StoreSummary } from '../list/storeSummary'
import { t } from './texts'

/**
 * The average counts only once there are ratings, so an unrated store has no score. A distance of
 * 0 is taken as unknown and reads "?m", not "0m".
 */
export const toSummary = (store: OfficialStore): StoreSummary => ({
  id: store.StoreId,
  picture: store.IconImage,
  name: store.Name,
  description: store.Subtitle ?? t('CommunityStoreList.NoDesc'),
  distance: distanceText(store.Distance || null),
  score: store.ScoreCount > 0 ? (store.AverageScore ?? undefined) : undefined,
  isSpecial: store.special,
  isNew: store.new,
})

/**
 * Keyed by the type names that the host sends. A contact of another type is left out of the page.
 */
const contactKinds = new Map<string, Contact['kind']>([
  ['市話', 'phone'],
  ['手機', 'phone'],
  ['連結', 'web'],
])

function toDetail(store: OfficialStoreDetail): StoreDetail {
  // `flatMap` filters and converts in one pass: an empty array drops the entry. The photos and the
  // offer's pictures below lose their empty addresses in the same way.
  const contacts = listOf(store.ContactWayList).flatMap(({ TypeName, Content }): Contact[] => {
    const kind = contactKinds.get(TypeName)
    return kind ? [{ kind, text: Content, target: Content }] : []
  })
  // The address entry is added last, even if the host has no address; its text is then empty.
  const address = store.Address ?? ''
  return {
    name: store.Name,
    picture: store.BannerImage,
    score: store.AverageScore || '0.0',
    contacts: [...contacts, { kind: 'address', text: address, target: address }],
    photos: listOf(store.StoreImageList).flatMap(({ Url }) => Url || []),
    offer: { text: store.discount, pictures: listOf(store.StoreImageList2).flatMap(({ uri }) => uri || []) },
    subtitle: store.Subtitle,
    introduction: store.Content,
    note: listOf(store.StoreSpecialList)[0]?.note,
  }
}

/**
 * An empty array is truthy in JavaScript, so arrays are judged by their length: `[]` is a refusal
 * and `[1]` an acceptance.
 */
const isAccepted = ({ Data }: ApiResponse<unknown>) => (Array.isArray(Data) ? Data.length > 0 : !!Data)

/** The ratings belong to the member. */
const ratingOf = (StoresId: Id): RatingCalls => ({
  // 0 stands for "not rated", which `useRating` takes as the sign to add and not to change. A
  // visitor gets it without a request. Fractions are cut off, so 3.7 gives 3 and 0.5 counts as not
  // rated.
  async read() {
    if (!useAppStore().loginStatus) return 0
    return Math.trunc((await getOfficialStoresScoreRecord({ StoresId })).Data?.Score ?? 0)
  },
  // On this endpoint PUT creates the record and POST changes it.
  add: async (Score) => isAccepted(await putOfficialStoresScoreRecord({ StoresId, Score })),
  change: async (Score) => isAccepted(await postOfficialStoresScoreRecord({ StoresId, Score })),
})

/** The host asks for the phone's position; `onPosition` learns whether there is one. */
export const officialStore = (StoreId: Id, onPosition: (isKnown: boolean) => void): StoreSource => ({
  // A position already in the store saves locating the phone. `onPosition` is told before the
  // error is thrown, so the page knows the reason when the load fails.
  async read() {
    const position = useAppStore().GPSPosition ?? (await getPosition().catch(() => null))
    onPosition(!!position)
    if (!position) throw new Error('The position is unknown')
    return toDetail(dataOf(await getOfficialStores({ StoreId, ...position })))
  },
  rating: ratingOf(StoreId),
})
