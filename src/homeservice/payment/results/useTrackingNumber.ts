import { computed, ref, watch } from 'vue'
import { $sleep } from '@/base/data'
import { settlePayments } from '@/backend/cache/sent'
import { orderGetKTJOrderContactSummaryUserView } from '@/backend/endpoints/logistics'
import { orderGetIntegrationOrderWriteoff } from '@/backend/endpoints/orders'
import { listFrom } from '@/backend/http'
import { orderSubject } from '../payment'
import type { OrderKey } from './payResult'

const second = 1000
const firstAttempts = 4
const patienceInSeconds = 20

/**
 * Fetches a paid parcel's tracking number for as long as `order` returns one. Only a refund means that the order was
 * cancelled: a number that is late, or a host that doesn't respond, says nothing about it.
 */
export function useTrackingNumber(order: () => OrderKey | null) {
  const logisticsData = ref<{ TrackingNumber: string | null }>()
  const isRefunded = ref(false)
  const isLate = ref(false)
  /** Seconds left for the repeated fetch; 0 while there is no countdown. */
  const countdownTime = ref(0)

  async function follow({ orderId, orderSn, wasRefunded }: OrderKey, signal: AbortSignal) {
    const isLeft = () => signal.aborted

    /** Resolves to whether there is nothing more to do. */
    async function fetchParcel() {
      if (isLeft()) return true
      const parcels = await orderGetKTJOrderContactSummaryUserView({ orderId, orderSn, pairLogistics: false })
        .then(listFrom)
        .catch(() => [])
      if (!isLeft()) logisticsData.value = parcels.at(-1)
      return parcels.length > 0 || isLeft()
    }

    async function fetchUntil(givesUp: (failures: number) => boolean) {
      for (let failures = 1; !(await fetchParcel()); failures++) {
        if (givesUp(failures)) return false
        await $sleep(second)
      }
      return true
    }

    async function fetchWithCountdown() {
      countdownTime.value = patienceInSeconds
      const timer = setInterval(() => (countdownTime.value = Math.max(0, countdownTime.value - 1)), second)
      signal.addEventListener('abort', () => clearInterval(timer))
      const isDone = await fetchUntil(() => countdownTime.value === 0)
      clearInterval(timer)
      if (!isLeft()) countdownTime.value = 0
      return isDone
    }

    /** The host may still list an earlier payment's refund, which says nothing about this one. */
    async function checkRefund() {
      if (wasRefunded) return isLeft()
      const [writeOff] = await orderGetIntegrationOrderWriteoff({ OrderId: orderId })
        .then(listFrom)
        .catch(() => [])
      const hasRefund = (writeOff?.RefundAmount ?? 0) > 0
      if (hasRefund) settlePayments([orderSubject(orderId)]) // the order can be paid again at once
      if (!isLeft()) isRefunded.value = hasRefund
      return hasRefund || isLeft()
    }

    if (await fetchUntil((failures) => failures === firstAttempts)) return
    if ((await checkRefund()) || (await fetchWithCountdown()) || (await checkRefund())) return
    isLate.value = true
  }

  watch(
    order,
    (current, _, onCleanup) => {
      if (!current) return
      logisticsData.value = undefined
      isRefunded.value = isLate.value = false
      countdownTime.value = 0
      const following = new AbortController()
      onCleanup(() => following.abort())
      void follow(current, following.signal)
    },
    { immediate: true },
  )

  const isSettled = computed(() => Boolean(logisticsData.value) || isRefunded.value || isLate.value)
  return { logisticsData, isRefunded, isLate, isSettled, countdownTime }
}
