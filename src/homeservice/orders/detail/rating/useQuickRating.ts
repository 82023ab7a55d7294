/*
 * Keeps the chosen stars in `score` and either sends them alone or takes them along to the full
 * rating. The store's `tempRating` carries them there, and the watcher brings a change made there
 * back. Choosing stars sends nothing until `submitRating` runs.
 */
import { ref, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { orderSetOrderScoreByTagAndPicture } from '@/backend/endpoints/ratings'
import { $alert } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useServiceStore } from '../../../serviceStore'
import { t } from '../../rating/texts'
import { useOrder } from '../useOrderDetail'

/** Rates with stars only, or leads to the full rating. */
export function useQuickRating() {
  const { orderId, order, records, fetchData } = useOrder()
  const { open } = usePageNavigation()
  const serviceStore = useServiceStore()
  const score = ref(0)
  // The member may choose another one on the page of the full rating.
  watch(
    () => serviceStore.tempRatingScore(orderId),
    (given) => given && (score.value = given),
    { immediate: true },
  )

  function scoreService(stars: number) {
    score.value = stars
    const { service_title, service_id } = order.value
    void $firebaseLogEvent('訂單詳情頁', `快速評價_${service_title}_${service_id}_${stars}`)
  }

  const { run: submitRating } = useAction(
    async () => {
      // 0 means that no star has been chosen yet, so there is nothing to send.
      if (!score.value) return
      // Has to succeed first: a failure skips the store and the reload and shows the alert
      // instead.
      await orderSetOrderScoreByTagAndPicture({ order_id: orderId, score: score.value })
      serviceStore.setTargetOrderDataAfterSetScore({ orderId: Number(orderId), score: score.value })
      await fetchData()
    },
    {
      spinner: true,
      errors: { default: () => $alert(t('ServiceRating.SubmitRatingFail')) },
    },
  )

  function goServiceRating() {
    const rating = records.value.orderScore
    // Stars already given without a note go before those chosen here: rated 4 and now 2 passes on
    // 4. If that rating has a note, 2 is passed on.
    const given = rating?.score && !rating.note ? rating.score : score.value
    if (given) serviceStore.tempRating = { orderId, score: given }
    open('serviceRating', { orderId })
  }

  return { score, scoreService, submitRating, goServiceRating }
}
