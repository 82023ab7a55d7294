/*
 * Runs the steps that come after an order has been rated. A watcher on the order's records picks
 * the first step: null does nothing, false shows the result at once, and true opens the NPS popup,
 * whose closing leads to the same result. The chosen score is kept between the popup's handlers,
 * and it has a say both in whether anything is sent and in whether sharing is offered.
 */
import { computed, nextTick, reactive, ref, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { orderUpdateOrderNpsScore } from '@/backend/endpoints/ratings'
import { useAction } from '@/shell/page/useAction'
import { serviceIsNotOnShelf } from '../../../serviceRecord'
import type { OrderPage } from '../useOrderDetail'

/** What follows a rating: the NPS question, if the back end wants it asked, and then the thanks. */
export function useSatisfaction({
  orderId,
  records,
  service,
  order,
  setScreen,
}: Pick<OrderPage, 'orderId' | 'records' | 'service' | 'order' | 'setScreen'>) {
  const NPSPopupSwitch = ref(false)
  const NPSScore = ref<number | null>(null)
  const isResultOpen = ref(false)
  const subject = computed(() => `${service.value.service_title}_${service.value.service_id}`)

  const bonus = computed(() => order.value.ServiceFullScoreBonus || 0)
  /** Only satisfied members are invited to share the service. */
  const canShare = computed(() => {
    // A missing rating counts as 0 and fails, but a missing NPS score counts as 10 and passes. So
    // a rating of 4 without an NPS answer allows sharing, and the same rating with an NPS score of
    // 5 doesn't.
    const isGood = (records.value.orderScore?.score ?? 0) >= 4 && (NPSScore.value ?? 10) >= 6
    return isGood && !serviceIsNotOnShelf(service.value)
  })

  function showScoreResultPopup() {
    isResultOpen.value = true
    const [reward, sharing] = [bonus.value ? '有獎勵' : '無獎勵', canShare.value ? '有分享' : '無分享']
    void $firebaseSetCurrentScreen(`評價完成_${reward}_${sharing}_${subject.value}`)
  }

  watch(
    () => records.value.asksForNps,
    (asks) => {
      if (asks === null) return
      if (!asks) return showScoreResultPopup()
      // The sheet is built first: one that starts open has no backdrop, and lies below the page's floating button.
      void nextTick(() => (NPSPopupSwitch.value = true))
      void $firebaseSetCurrentScreen(`NPS評價_${subject.value}`)
    },
    { immediate: true },
  )

  function chooseNPSScore(score: number) {
    void $firebaseLogEvent('NPS評價', `NPS評價_${subject.value}_${score}`)
    NPSScore.value = score
  }

  function closeNPSPopup() {
    NPSPopupSwitch.value = false
    showScoreResultPopup()
  }

  const { run: handleSubmitNPS, busy } = useAction(async () => {
    // Compared with null, so that a score of 0 would still be sent.
    if (NPSScore.value === null) return
    void $firebaseLogEvent('NPS評價', `button_送出_${subject.value}`)
    await orderUpdateOrderNpsScore({ OrderId: orderId, NpsScore: NPSScore.value })
    // Reached only after the request has succeeded, so a failed one doesn't get as far as closing
    // the popup.
    return closeNPSPopup
  })

  function closeResult() {
    isResultOpen.value = false
    void setScreen()
  }

  return reactive({
    NPSPopupSwitch,
    NPSScore,
    isResultOpen,
    bonus,
    canShare,
    busy,
    chooseNPSScore,
    closeNPSPopup,
    handleSubmitNPS,
    closeResult,
  })
}
