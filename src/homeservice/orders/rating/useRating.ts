/*
 * Loads what the rating page needs and holds what the member enters. The order comes first, then
 * its tags and photos together. The draft is kept apart from the loaded data, so it exists before
 * the order arrives. The result is one reactive object, which the page's popups read and log
 * through.
 */
import { computed, reactive, shallowRef } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import { orderGetOrderDetailsInfo } from '@/backend/endpoints/orders'
import { orderGetScoreTag, type ScoreTag } from '@/backend/endpoints/ratings'
import { dataOf } from '@/backend/http'
import { keepDraft } from '@/shell/forms/keepDraft'
import { useLoad } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useServiceStore } from '../../serviceStore'
import { loadServicePhotos, type ExecutionPhoto } from '../servicePhotos'
import { isComplete, isPositive, withScore, type RatingDraft } from './ratingRules'

async function readOrder(orderId: string) {
  // Tags and photos both depend on the order, so this can't join the parallel calls below.
  const { CustomerOrders: order } = dataOf(await orderGetOrderDetailsInfo({ orderId }))
  // If either call fails, the whole load fails, and the page is left through failAndBack.
  const [tags, photos] = await Promise.all([
    orderGetScoreTag({ ServiceTypeId: order.ServiceTypeId, AllData: true }).then(dataOf),
    loadServicePhotos(orderId, order),
  ])
  return { order, photos, positiveTags: listOf(tags.IsPositiveTag), negativeTags: listOf(tags.NotPositiveTag) }
}

/** The order that is rated, and the rating as the member writes it. A score given elsewhere is taken over. */
export function useRating(orderId: string) {
  const { failAndBack } = usePageNavigation()
  const { data, waiting, failure, load } = useLoad(() => readOrder(orderId), null, {
    onError: () => failAndBack(),
    reloads: false, // keeps the chosen photos
  })
  // Undefined until the load is done, and the values derived from it then fall back to 0, an empty
  // text or an empty list.
  const order = computed(() => data.value?.order)

  const score = useServiceStore().tempRatingScore(orderId)
  // The score is part of the key, so a draft begun from another starting score isn't picked up
  // here.
  const { state: draft, forget } = keepDraft(`rating/${orderId}/${score}`, () =>
    reactive<RatingDraft>({ score, tagList: [], note: '' }),
  )
  // Assign a new array to change the choice; adding to the old one notifies nobody.
  const chosenPhotos = shallowRef<ExecutionPhoto[]>([])

  /** The end of every analytics label. */
  const suffix = computed(() => (order.value ? `_${order.value.service_title}_${order.value.service_id}` : ''))
  const log = (label: string) => void $firebaseLogEvent('滿意度評價', label)

  return reactive({
    orderId,
    waiting,
    failure,
    load,
    order,
    photos: computed(() => data.value?.photos),
    hasPhotos: computed(() => !!data.value?.photos.orderTaskImg.length),
    /** The points that a full rating earns. */
    bonus: computed(() => order.value?.ServiceFullScoreBonus ?? 0),
    tags: computed(() => (isPositive(draft.score) ? data.value?.positiveTags : data.value?.negativeTags) ?? []),
    draft,
    forget,
    chosenPhotos,
    isComplete: computed(() => isComplete(draft)),
    suffix,
    log,

    // Writes into the same draft object, because keepDraft and the returned object both hold it.
    // Going from 4 to 5 keeps the tags, from 4 to 3 clears them.
    rateStarScore(score: number) {
      Object.assign(draft, withScore(draft, score))
      log(`滿意度評價${suffix.value}_${score}`)
    },
    // Only logs the choice; the draft's tag list isn't touched here.
    logTag: ({ TagName }: ScoreTag, isChosen: boolean) =>
      log(`滿意度評價${suffix.value}_${isChosen ? '選中' : '取消選中'}_${TagName}`),
  })
}

export type Rating = ReturnType<typeof useRating>
