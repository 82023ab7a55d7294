import { computed, shallowRef } from 'vue'
import { isSameContent } from '@/base/data'
import {
  orderSendJobAcceptOrderMatchResult,
  orderSendJobOrderSendJobMatch,
  orderSendJobRejectOrderMatchResult,
} from '@/backend/endpoints/vendors'
import { $showToast, $confirm } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { matchRequest, matchStatuses } from '../../../matching'
import { serviceResponseDays } from '../../../payment/responseDays'
import { timeTypeOf } from '../../../serviceRecord'
import type { LoadedOrder } from '../records'
import { getMatchResult, isUnread, noMatching, type MatchRecords } from './loadMatching'
import { t } from './texts'

const requestFor = ({ orderId, orderDetailData: { CustomerOrders: order }, introData: service }: LoadedOrder) =>
  matchRequest(orderId, order.supplier_id, {
    timeType: timeTypeOf(service),
    slot: order.reservation,
    dayKind: order.ReservationWeekend?.Id,
    date: order.reservation_datetime,
    start: order.order_reservation?.start_time,
    end: order.order_reservation?.due_time,
  })

/** The matching of an order with service staff, and the member's answers to its results. */
export function useMatching(order: () => LoadedOrder, reloadOrderData: () => Promise<unknown>) {
  const match = shallowRef(noMatching)
  const setStatus = (matchStatus: number) => (match.value = { ...noMatching, matchStatus })
  const days = computed(() => serviceResponseDays(order().introData) ?? t('ServiceOrderDetail.SomeDays'))

  /** The page then shows what the back end has. */
  async function reportFailure() {
    $showToast(t('ServiceOrderDetail.GetMatchResultFail'))
    await reloadOrderData()
  }
  const options = { errors: { default: reportFailure } }

  /** After a change of address, the page reloads by itself, so only the start of the search is requested. */
  const { run: resetMatchResult, busy } = useAction(async (onlyStart: boolean = false) => {
    setStatus(matchStatuses.searching)
    await orderSendJobOrderSendJobMatch(requestFor(order()))
    if (onlyStart) return
    const found = await getMatchResult(order().orderId)
    if (match.value.matchStatus === matchStatuses.searching) match.value = found
  }, options)

  async function changeMatchResult() {
    if (busy.value || !match.value.remainingTimes) return
    if (await $confirm(t('ServiceOrderDetail.ConfirmMatchResultChange'))) await resetMatchResult()
  }

  const { run: acceptMatchResult } = useAction(
    async (MatchResultId: number) => {
      await orderSendJobAcceptOrderMatchResult({ OrderId: Number(order().orderId), MatchResultId })
      await reloadOrderData()
      return () => $showToast(t('ServiceOrderDetail.AcceptMatchResultSuccess'))
    },
    { ...options, spinner: true, busy },
  )

  const { run: reject } = useAction(
    async () => {
      await orderSendJobRejectOrderMatchResult({ OrderId: Number(order().orderId) })
      setStatus(matchStatuses.rejected)
    },
    { ...options, spinner: true, busy },
  )

  async function rejectMatchResult() {
    if (busy.value) return
    if (await $confirm(t('ServiceOrderDetail.ConfirmMatchResultReject', { days: days.value }))) await reject()
  }

  return {
    match,
    days,
    busy,
    /**
     * Takes over what a load has found. The same results stay, and with them the one that the reader looks at. So do those
     * that couldn't be read again.
     */
    followOrder(loaded: MatchRecords) {
      if (isUnread(loaded) && match.value.matchStatus === matchStatuses.found) return
      if (!isSameContent(loaded, match.value)) match.value = loaded
    },
    clearMatchResult: () => (match.value = noMatching),
    onExpired: () => setStatus(matchStatuses.timedOut),
    resetMatchResult,
    changeMatchResult,
    acceptMatchResult,
    rejectMatchResult,
  }
}
