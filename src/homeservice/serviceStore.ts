import { defineStore } from 'pinia'
import { ref } from 'vue'
import type { Id } from '@/backend/http'
import { orderMatchRef } from '@/backend/live/realtimeDatabase'
import { memberRef, onSignOut } from '@/backend/store/state'

interface RatedOrder {
  orderId: Id | null
  score: number
  OrderHasFullScore: boolean
}

/** The vendor matching of an order: status id and match type id. */
export interface MatchResult {
  matchStatus: number | null
  matchType: number | null
  isSchedule: boolean
}

/** Home service orders: the one just rated, and the new one that is waiting for a vendor. */
export const useServiceStore = defineStore('service', () => {
  const targetOrderDataAfterSetScore = memberRef<RatedOrder>({
    orderId: null,
    score: 0,
    OrderHasFullScore: false,
  })
  const setTargetOrderDataAfterSetScore = ({ orderId, score = 0, OrderHasFullScore = false }: Partial<RatedOrder>) =>
    (targetOrderDataAfterSetScore.value = { orderId: orderId || null, score, OrderHasFullScore })

  const firebaseMatchResult = ref<MatchResult>({
    matchStatus: null,
    matchType: null,
    isSchedule: false,
  })
  let unfollow = () => {}

  /** Without a status, clears the result and unsubscribes from the order. */
  function setFirebaseMatchResult({ matchStatus, matchType, isSchedule = false }: Partial<MatchResult>) {
    if (!matchStatus) unfollow()
    firebaseMatchResult.value = { matchStatus: matchStatus || null, matchType: matchType || null, isSchedule }
  }

  /** Subscribes to this order's matching status, replacing the previous subscription. */
  function getFirebaseMatchResult(orderId: Id) {
    unfollow()
    unfollow = orderMatchRef(orderId).listen((order) => {
      if (!order?.OrderMatchResult) return
      const { MatchStatus, MatchType } = order.OrderMatchResult
      firebaseMatchResult.value = {
        matchStatus: MatchStatus.Id,
        matchType: MatchType?.Id ?? null,
        isSchedule: order.Schedule?.IsSchedule ?? false,
      }
    })
  }

  onSignOut(() => setFirebaseMatchResult({}))

  const tempRating = memberRef<{ orderId: Id; score: number } | null>(null)
  /** The score that the member gave this order without sending it; 0 for none. */
  const tempRatingScore = (orderId: Id) =>
    String(tempRating.value?.orderId) === String(orderId) ? (tempRating.value?.score ?? 0) : 0

  /** The cached state of the card payment notice, valid until `time`. */
  const tappayAlertSaveTime = ref<{ time: number | null; isOpen: boolean }>({
    time: null,
    isOpen: false,
  })

  return {
    // orders of these suppliers and service types use vendor matching
    householdApplianceSupplier: [49, 25],
    householdApplianceServiceTypeId: [158, 227, 244, 121],
    targetOrderDataAfterSetScore,
    setTargetOrderDataAfterSetScore,
    firebaseMatchResult,
    setFirebaseMatchResult,
    getFirebaseMatchResult,
    tempRating,
    tempRatingScore,
    tappayAlertSaveTime,
  }
})
