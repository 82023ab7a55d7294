/*
 * Loads a consultation order with its rating and decides when the rating sheet opens. On entry the
 * order is read first, and only then can an ended, unrated order open the sheet by itself. Orders
 * put off by the member are remembered in local storage, which stops the automatic opening but not
 * `goRanking`. A rating that is sent clears the draft and that memory, then reloads the order.
 */
import { computed, ref, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { parseRecord, storePlain } from '@/base/storage'
import {
  consultationGetOrderDetail,
  consultationGetOrderScore,
  consultationSetOrderScore,
} from '@/backend/endpoints/consultations'
import { dataOf, listFrom } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { guestPurchaseRedirectCheck } from '@/homeservice/guestOrder/guestOrder'
import { $showToast } from '@/shell/dialogs/dialogs'
import { keepDraft } from '@/shell/forms/keepDraft'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { ended } from './orderStates'
import { t } from './texts'

const category = '諮詢訂單詳情'

/** Orders whose rating sheet must not open by itself. */
const postponed = {
  key: 'setConsultationScoreCheck',
  // Anything stored that isn't a list counts as empty, and ids become text so that they compare
  // with `orderId`.
  read() {
    const stored = parseRecord(localStorage.getItem(postponed.key))
    return Array.isArray(stored) ? stored.map(String) : []
  },
  add(orderId: string) {
    const orders = postponed.read()
    if (!orders.includes(orderId)) storePlain(postponed.key, [...orders, orderId])
  },
  remove(orderId: string) {
    const orders = postponed.read()
    if (orders.includes(orderId))
      storePlain(
        postponed.key,
        orders.filter((id) => id !== orderId),
      )
  },
}

async function readOrder(orderId: string) {
  const detail = dataOf(await consultationGetOrderDetail({ orderId }))
  const hasEnded = detail.CustomerOrders.process_id === ended
  // Null means the order hasn't ended, an empty list that it has ended but isn't rated;
  // `askForRating` depends on the difference.
  return { ...detail, scores: hasEnded ? listFrom(await consultationGetOrderScore({ orderId })) : null }
}

/** A consultation order with its rating. */
export function useConsultOrder(orderId: string) {
  const { toastAndBack } = usePageNavigation()
  const rankingPopupSwitch = ref(false)
  // The order id is part of the key, so each order has its own draft.
  const { state: scoreData, forget } = keepDraft(`consultation rating/${orderId}`, () => ref({ score: 0, note: '' }))

  const { data, waiting, failure, load } = useLoad(() => readOrder(orderId), null, {
    immediate: false,
    key: () => useAppStore().loginStatus,
    // With an order already on show, a failed reload leaves it there; without one, the member gets
    // a toast and goes back.
    onError: (): unknown => data.value ?? toastAndBack(t('ConsultOrderDetail.GetOrderFail')),
  })
  const order = computed(() => data.value)
  // Rated, although the response may have been lost.
  watch(order, (shown) => shown?.scores?.length && (rankingPopupSwitch.value = false))

  function askForRating() {
    const { scores } = data.value ?? {}
    if (scores?.length) postponed.remove(orderId)
    else if (scores && !postponed.read().includes(orderId)) rankingPopupSwitch.value = true
  }

  async function enter() {
    if (!(await guestPurchaseRedirectCheck(orderId))) return
    await load()
    // Both are checked, since after a failed reload the earlier order may still be there.
    if (!data.value || failure.value) return
    void $firebaseSetCurrentScreen(`諮詢訂單詳情_${data.value.CustomerOrders.service_title}`)
    // The member may have left while the order was loading, and the sheet must not open then.
    if (isInFront.value) askForRating()
  }

  const { isInFront } = usePageEvents({
    pageAfterIn: enter,
    pageBeforeOut: () => (rankingPopupSwitch.value = false),
  })

  function goRanking() {
    void $firebaseLogEvent(category, '文字_我要填寫')
    rankingPopupSwitch.value = true
  }

  function rankNextTime() {
    void $firebaseLogEvent(category, 'button_下次再填')
    postponed.add(orderId)
    rankingPopupSwitch.value = false
  }

  const { run: rankSubmit } = useAction(
    async () => {
      void $firebaseLogEvent(category, 'button_送出')
      await consultationSetOrderScore({ order_id: orderId, ...scoreData.value })
      // Runs only once the host has accepted the rating. If sending fails, the draft and the open
      // sheet stay for another try.
      forget()
      rankingPopupSwitch.value = false
      postponed.remove(orderId)
      await load()
    },
    {
      spinner: true,
      errors: { default: () => $showToast(t('ConsultOrderDetail.RankFail')) },
    },
  )

  return { order, waiting, failure, load, rankingPopupSwitch, scoreData, goRanking, rankNextTime, rankSubmit }
}
