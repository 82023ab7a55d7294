/*
 * Keeps the state of the home page's charging card up to date. While the page is in front and the
 * device is online, a watcher loads at once and then every minute; each answer either sets charge
 * or clears the store's card flag. Failures pass through countFailure, which removes the card
 * after repeated refusals. A charge that was started here but is not listed by the server is shown
 * from its unlisted state, without a total.
 */
import { onScopeDispose, shallowRef, watch } from 'vue'
import { sum } from '@/base/data'
import { readCharge, useChargeStart, type Unlisted } from '@/backend/cache/runningCharge'
import { errorCode, isRefusal } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { onResume } from '@/device/lifeCycle'
import { useLatestRequest } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'

const pollInterval = 60_000
/**
 * Counted over the life of the composable: a good answer in between does not start the count anew.
 */
const maxFailures = 3
const noAccess = 403003
/** Charging, stopping, and stopped but still plugged in. */
const activeStatuses = [3, 4, 5]

/** Polls the running charge while the home page is in front, and removes the card once there is none. */
export function useChargingCard() {
  const store = useAppStore()
  const { isInFront } = usePageEvents()
  // Undefined until the first usable answer, so that the card can claim nothing before it.
  const charge = shallowRef<{ state: Exclude<Unlisted, 'running'> | 'charging' | 'stopped'; total?: number }>()
  let failures = 0

  const removeCard = () => store.setChargingCard(false)

  /** An outage says nothing about the charge. */
  function countFailure(error?: unknown) {
    // Called without an error, for an answer that lacks a status, it goes on to count.
    if (error && !isRefusal(error)) return
    if (errorCode(error) === noAccess || ++failures >= maxFailures) removeCard()
  }

  const { send, cancel } = useLatestRequest(countFailure)
  const read = () => readCharge()
  const load = () =>
    send(read, ({ active, unlisted }) => {
      // The recorded start is needed only as long as the charge is unlisted; kept longer, it would
      // outlive the charge.
      if (!unlisted) useChargeStart().start = undefined
      if (unlisted) return void (charge.value = { state: unlisted === 'running' ? 'charging' : unlisted })
      if (!Object.keys(active).length) return removeCard()
      const { OrderStatus, ElectricityFee, IdleFee } = active.Order ?? {}
      // An order without a numeric status tells neither that the charge runs nor that it is over,
      // so it counts as a failure.
      if (typeof OrderStatus !== 'number') return countFailure()
      if (!activeStatuses.includes(OrderStatus)) return removeCard()
      // Status 3 is charging, 4 and 5 are stopped; fees of 1200 and 30 give a total of 1230.
      charge.value = { state: OrderStatus === 3 ? 'charging' : 'stopped', total: sum([ElectricityFee, IdleFee]) }
    })

  watch(
    () => isInFront.value && Boolean(store.onLineType),
    (polls, _, onCleanup) => {
      if (!polls) return cancel()
      void load()
      const timer = setInterval(() => void load(), pollInterval)
      // Runs when the condition changes or the scope ends, so two intervals never run side by
      // side.
      onCleanup(() => clearInterval(timer))
    },
    { immediate: true },
  )
  // Resuming the app need not change isInFront, in which case the watcher above would not fire.
  onScopeDispose(onResume(() => isInFront.value && void load()))

  return { charge }
}
