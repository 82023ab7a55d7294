import type { Id } from '../http'
import { orderMatchRef } from '../live/realtimeDatabase'
import { shared, state } from './state'

interface RatedOrder {
  orderId: Id | null
  score: number
  OrderHasFullScore: boolean
}

/** How far an order is with finding its vendor: ids of the state and of the way. */
interface MatchResult {
  matchStatus: number | null
  matchType: number | null
  isSchedule: boolean
}

/** Orders of home services: the one just rated, and the new one that waits for a vendor. */
export const useServiceStore = shared(() => {
  const [targetOrderDataAfterSetScore, setRatedOrder] = state<RatedOrder>({
    orderId: null,
    score: 0,
    OrderHasFullScore: false,
  })
  const setTargetOrderDataAfterSetScore = ({ orderId, score = 0, OrderHasFullScore = false }: Partial<RatedOrder>) =>
    setRatedOrder({ orderId: orderId || null, score, OrderHasFullScore })

  const [firebaseMatchResult, setMatchResult] = state<MatchResult>({
    matchStatus: null,
    matchType: null,
    isSchedule: false,
  })
  let unfollow = () => {}

  /** Without a status it forgets the order, which is then followed no longer. */
  function setFirebaseMatchResult({ matchStatus, matchType, isSchedule = false }: Partial<MatchResult>) {
    if (!matchStatus) unfollow()
    setMatchResult({ matchStatus: matchStatus || null, matchType: matchType || null, isSchedule })
  }

  /** Follows this order instead of an earlier one. */
  function getFirebaseMatchResult(orderId: Id) {
    unfollow()
    unfollow = orderMatchRef(orderId).listen((order) => {
      if (!order?.OrderMatchResult) return
      const { MatchStatus, MatchType } = order.OrderMatchResult
      setMatchResult({
        matchStatus: MatchStatus.Id,
        matchType: MatchType.Id,
        isSchedule: order.Schedule?.IsSchedule ?? false,
      })
    })
  }

  return {
    // orders of these suppliers and service types look for a vendor
    householdApplianceSupplier: [49, 25],
    householdApplianceServiceTypeId: [158, 227, 244, 121],
    targetOrderDataAfterSetScore,
    setTargetOrderDataAfterSetScore,
    firebaseMatchResult,
    setFirebaseMatchResult,
    getFirebaseMatchResult,
  }
})
