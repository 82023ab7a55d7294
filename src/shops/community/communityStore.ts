/*
 * Turns the host's records of community stores into what the list and the detail page show, and
 * wraps the rating calls. `communityStore` joins both for one store id: reading fetches the detail
 * and maps it, while the rating calls share the id of the device's rating.
 */
import { listOf } from '@/base/data'
import { dueTimeOf } from '@/base/dates'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import {
  storesFilterStoreScore,
  storesInsertStoreScore,
  storesStoreDetail,
  storesUpdateStoreScore,
  type CommunityStore,
  type CommunityStoreDetail,
  type StoreContract,
} from '@/backend/endpoints/communityStores'
import { dataOf, listFrom, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import type { Contact, RatingCalls, StoreDetail, StoreSource } from '../detail/storeDetail'
import { distanceText } from '../distance'
import type { StoreSummary } from '../list/storeSummary'
import { t } from '../texts'
import { useCommunityStoreData } from './communityStoreData'

/**
 * Without ratings the score is undefined, not 0. Only a null or missing subtitle gets the
 * placeholder; an empty one stays empty. A distance of 0 counts as unknown and shows as `?m`.
 */
export const toSummary = (store: CommunityStore, newIds: ReadonlySet<string>): StoreSummary => ({
  id: store.id,
  picture: store.title_image,
  name: store.name,
  description: store.subtitle ?? t('CommunityStoreList.NoDesc'),
  distance: distanceText(store.distance || null),
  score: store.score_count > 0 ? store.average_score : undefined,
  isSpecial: store.special,
  isNew: newIds.has(String(store.id)),
})

/**
 * If either date is missing, the period is unlimited and doesn't expire. The text comes from
 * `startC` and `dueC`, but expiry is judged by `due` alone.
 */
export function contractPeriod({ start, due, startC, dueC }: StoreContract, now: number) {
  if (!start || !due) return { text: t('CommunityStoreDetail.NoPeriod'), isExpired: false }
  return {
    text: t('CommunityStoreDetail.FromTo', { Start: startC ?? '', End: dueC ?? '' }),
    isExpired: now > dueTimeOf(due),
  }
}

/**
 * Phones come first, then the address, then the link; empty phones are dropped. The area is left
 * out of the address text but is part of the search target. Without a city there is no address,
 * even if the other parts are filled.
 */
function contactsOf({ StoreContactList, city, area, address, link_name, link_uri }: CommunityStoreDetail): Contact[] {
  const phones = listOf(StoreContactList).flatMap(({ phone }) => phone || [])
  return [
    ...phones.map((phone) => ({ kind: 'phone' as const, text: phone, target: phone })),
    ...(city
      ? [{ kind: 'address' as const, text: city + (address ?? ''), target: city + (area ?? '') + (address ?? '') }]
      : []),
    ...(link_name ? [{ kind: 'web' as const, text: link_name, target: link_uri ?? '' }] : []),
  ]
}

function toDetail(store: CommunityStoreDetail): StoreDetail {
  const { comInfo } = useAppStore()
  const { comId } = useCommunityStoreData().storeData
  const contracts = listOf(store.StoreSpecialList)
  // Any contract makes the store special, but only the first one gives the period and the note.
  const [contract] = contracts
  return {
    name: store.name,
    picture: store.title_image,
    score: store.average_score ?? 0,
    isSpecial: contracts.length > 0,
    community: comInfo?.find(({ id }) => id === comId)?.community,
    contacts: contactsOf(store),
    photos: listOf(store.StoreImageList1).flatMap(({ uri }) => uri || []),
    offer: { text: store.discount, pictures: listOf(store.StoreImageList2).flatMap(({ uri }) => uri || []) },
    subtitle: store.subtitle,
    introduction: store.content,
    period: contract && contractPeriod(contract, Date.now()),
    note: contract?.note,
  }
}

/** The ratings belong to the device. */
function ratingOf(stores_id: Id): RatingCalls {
  const own = () => ({ stores_id, device_sn: $getLocalStorageControl('code') })
  // Set by `read` and `add`, and sent by `change`, which therefore has to come after one of them.
  let score_id: Id = ''

  return {
    async read() {
      const [rating] = listFrom(await storesFilterStoreScore(own()))
      score_id = rating?.id ?? ''
      // No rating gives 0, and fractions are cut off: 4.5 becomes 4.
      return Math.trunc(Number(rating?.score ?? 0))
    },
    async add(score) {
      const { Data } = await storesInsertStoreScore({ ...own(), score })
      score_id = Data?.[0]?.id ?? ''
      return !!Data?.length
    },
    async change(score) {
      return listFrom(await storesUpdateStoreScore({ ...own(), score, score_id })).length > 0
    },
  }
}

export const communityStore = (StoresId: Id): StoreSource => ({
  read: async () => toDetail(dataOf(await storesStoreDetail({ StoresId }))),
  rating: ratingOf(StoresId),
})
