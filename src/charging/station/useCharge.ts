import { computed, ref, shallowRef, toRef, watch, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import { readCharge, useChargeStart } from '@/backend/cache/runningCharge'
import {
  evChargingConnectorsInfo,
  type ChargingActiveObjects,
  type ChargingSchedule,
  type Pricing,
} from '@/backend/endpoints/charging'
import { dataOf, errorCode, rethrow, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $errorAlert } from '@/shell/dialogs/dialogs'
import { onReloadPages, useLatestRequest } from '@/shell/page/useLoad'
import { chargeStates, nextState, type ChargeState } from './chargeState'
import { notStarted, tell } from './stationMessages'

const clockInterval = 15_000
/** How often a charge is read that was started and that the server doesn't list yet. */
const startInterval = 3000
const noAccess = 403003

/** The connector that the member prepares, or has a schedule for. */
export interface Connection {
  connectorSn: string
  /** The name of its community, which a refusal mentions. */
  comName?: string
  tabletId: Id
  /** 1 public, 2 private */
  chargerType?: number
  /** Unknown for a schedule that was set before the page opened: `contractModeOf` finds it. */
  contractMode?: number
  pricing?: Pricing
}

export async function contractModeOf({ connectorSn, contractMode }: Connection) {
  if (contractMode) return contractMode
  const [mode] = listOf(dataOf(await evChargingConnectorsInfo(connectorSn)).ContractModes)
  if (!mode) throw new Error('The connector has no contract mode')
  return mode
}

/**
 * The member's charge, kept up to date while `isActive`. `onFinished` gets the order that has ended. It is read as well
 * when the network returns.
 */
export function useCharge(isActive: Readonly<Ref<boolean>>, onFinished: (orderId: Id) => void) {
  const store = useAppStore()
  const status = ref<ChargeState>('idle')
  const start = toRef(useChargeStart(), 'start')
  /** The charge that this page shows. */
  const order = shallowRef<Partial<NonNullable<ChargingActiveObjects['Order']>>>()
  const schedule = shallowRef<ChargingSchedule>()
  const connection = shallowRef<Connection>()
  const isRead = ref(false)
  const isFailing = ref(false)

  /** The home page has a card for the charge. */
  const changeIndexCardStatus = () => store.setChargingCard(Boolean(order.value ?? start.value))

  function apply(event: Parameters<typeof nextState>[1]) {
    const state = nextState(status.value, event)
    changeIndexCardStatus()
    if (['idle', 'expired'].includes(state)) connection.value = schedule.value = undefined
    if (state === 'expired') void $firebaseLogEvent('準備充電', '驗證逾期')
    return (status.value = state)
  }

  /** Shows one alert per outage, because some states are read every few seconds. */
  function onError(error: unknown) {
    if (errorCode(error) === noAccess) return void (isRead.value = true)
    if (!isFailing.value) void $errorAlert(retry)
    isFailing.value = true
  }
  const request = useLatestRequest(onError)

  function retry() {
    isFailing.value = false
    poll()
  }

  function followSchedule({ Schedule, Charge }: ChargingActiveObjects) {
    schedule.value = Schedule
    if (!Schedule) return
    const { ConnectorSn: connectorSn, TabletId: tabletId } = Schedule
    const known = connection.value?.connectorSn === connectorSn ? connection.value : undefined
    connection.value = { ...known, connectorSn, tabletId, chargerType: Charge?.ChargerType ?? known?.chargerType }
  }

  /** With `tellsEnd: false`, nothing shows how the last charge has ended: the member wants to start the next. */
  function fetchChargingStatus({ keepsConnection = false, tellsEnd = true } = {}) {
    if (!store.loginStatus) {
      request.cancel()
      isRead.value = true
      order.value = undefined
      apply({ type: 'signedOut' })
      return Promise.resolve()
    }
    const shown = order.value
    const read = () => readCharge(shown?.OrderId)
    return request.send(read, ({ active, OrderId, unlisted }) => {
      isRead.value = true
      isFailing.value = false
      followSchedule(active)
      const goesOn = unlisted === 'unconfirmed' || unlisted === 'running'
      if (!goesOn) start.value = undefined
      order.value = active.Order ?? (goesOn ? { ...shown, OrderId } : undefined)
      const state = apply({ type: 'read', active, unlisted, keepsConnection, now: Date.now() })
      if (!tellsEnd) return
      if (unlisted === 'finished' && OrderId !== undefined) onFinished(OrderId)
      if (unlisted === 'notStarted' && state === 'idle') void tell(notStarted)
    })
  }

  /** Before a start is sent, so that the home page shows what became of it, also after a restart. */
  function expectStart(ConnectorSn: string) {
    request.cancel()
    order.value = undefined
    start.value = { sentAt: Date.now(), ConnectorSn }
    changeIndexCardStatus()
  }

  /** After a lost write, whose own message follows. */
  function readAgain() {
    isFailing.value = true
    return fetchChargingStatus({ keepsConnection: true })
  }
  onReloadPages(() => isActive.value && readAgain())

  /** For a decision that needs the present state: rejects if that can't be read. */
  async function readNow() {
    isFailing.value = true // the caller reports it
    await fetchChargingStatus({ keepsConnection: true, tellsEnd: false })
    if (request.error.value) rethrow(request.error.value)
  }

  const poll = () => request.waiting.value || void fetchChargingStatus({ keepsConnection: true })

  watch([status, isActive, () => Boolean(start.value)], ([state, active, isStarting], _, onCleanup) => {
    const { watchesClock, ...rule } = chargeStates[state]
    const readEvery = isStarting ? startInterval : rule.readEvery
    if (!active || !(readEvery ?? watchesClock)) return
    const tick = () => apply({ type: 'clockTicked', start: schedule.value?.StartTime ?? '', now: Date.now() })
    const timer = readEvery ? setInterval(poll, readEvery) : setInterval(tick, clockInterval)
    onCleanup(() => clearInterval(timer))
  })
  watch(isActive, (active) => active || request.cancel())
  watch(
    () => store.onLineType,
    () => isActive.value && poll(),
  )

  /** The rates of the running charge, or of the connector that is being prepared. */
  const pricing = computed(() => order.value?.Pricing ?? connection.value?.pricing)

  return {
    status,
    start,
    order,
    schedule,
    connection,
    pricing,
    isRead,
    failure: request.failure,
    apply,
    fetchChargingStatus,
    readAgain,
    readNow,
    expectStart,
    stopReading: request.cancel,
  }
}
