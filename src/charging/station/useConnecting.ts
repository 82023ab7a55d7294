import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { latestOnly } from '@/base/latestOnly'
import { evChargingConnectorsReady } from '@/backend/endpoints/charging'
import { dataOf, errorCode, isRefusal, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast, $errorAlert, $showToast, $confirm } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { showMemberLoginAlert } from '../showMemberLoginAlert'
import { t } from '../texts'
import { chargeStates } from './chargeState'
import { checkBeforeConnect, type Attempt, type Source } from './checkBeforeConnect'
import { alreadyCharging, preparationCodes, preparationRefusals, privateRefusals, tell } from './stationMessages'
import type { Connection, useCharge } from './useCharge'
import type { PrivateConnector, useStationLists } from './useStationLists'

const askEvery = 5000
const paidWithManagementFee = 2

interface Station {
  charge: ReturnType<typeof useCharge>
  lists: ReturnType<typeof useStationLists>
  isActive: Readonly<Ref<boolean>>
  /** Resolves when the page has loaded what the checks need. */
  whenLoaded: () => Promise<unknown>
  goRecord: () => void
  /** Opens the bills of a community: 1 those to pay, 2 the earlier ones. */
  toBillPage: (comId: string, tab: 1 | 2) => void
}

/** From a connector's serial to a connector that is ready to charge for one of the member's households. */
export function useConnecting({ charge, lists, isActive, whenLoaded, goRecord, toBillPage }: Station) {
  const store = useAppStore()
  const isScannerOpen = ref(false)
  /** The attempt for which the member chooses a household. */
  const choosing = shallowRef<Attempt>()

  /** For a new attempt, and for a cancellation, so that a late answer belongs to nobody. */
  const supersede = latestOnly()

  // The connector is asked again and again while it prepares the charge.

  let timer: ReturnType<typeof setTimeout> | undefined
  let asking = 0
  const isAsking = ref(false)

  function stopReadyLoop() {
    asking++
    clearTimeout(timer)
    isAsking.value = false
  }

  async function showRefusal(error: unknown, connection: Connection) {
    const { comName = '' } = connection
    const code = errorCode(error) ?? 0
    const message = preparationRefusals[code]
    if (code === preparationCodes.expired) return charge.apply({ type: 'preparationExpired' })
    if (code === preparationCodes.alreadyCharging) return $showToast(t('ChargingStation.ToastMemberInCharging'))
    if (code === preparationCodes.unpaid) return (await confirmUnpaid()) && goRecord()
    return message ? tell(message, { comName }) : $errorAlert(() => isActive.value && connectNew(connection))
  }

  /**
   * Asks once, and then every few seconds. Resolves after the first answer, to whether the connector has refused and the
   * member was told why. A new connection ends with any failure, an existing one only with a refusal.
   */
  async function checkConnectorReadyLoop(connection: Connection, { isNew = false } = {}) {
    stopReadyLoop()
    const own = asking
    isAsking.value = true
    let hasFailed = false

    async function ask(isFirst: boolean) {
      try {
        const { connectorSn, tabletId } = connection
        const { Pricing, IsPreparing } = dataOf(await evChargingConnectorsReady(connectorSn, { TabletId: tabletId }))
        if (own !== asking) return false
        charge.connection.value = { ...connection, pricing: Pricing }
        charge.apply({ type: 'connectorAnswered', isPreparing: IsPreparing })
        hasFailed = false
      } catch (error) {
        if (own !== asking) return false
        if (isFirst || isRefusal(error)) {
          stopReadyLoop()
          void showRefusal(error, connection)
          // The connection has ended, perhaps because the charge was started on another phone.
          if (!isFirst && charge.status.value !== 'expired') void charge.fetchChargingStatus()
          return true
        }
        if (!hasFailed) void $errorAlert()
        hasFailed = true
      }
      timer = setTimeout(() => void ask(false), askEvery)
      return false
    }
    return ask(isNew)
  }

  const connectNew = (connection: Connection) => whileWaiting(checkConnectorReadyLoop(connection, { isNew: true }))

  /** Goes on after an interruption, such as a lost network, and after a schedule has been cancelled. */
  async function resumeReadyLoop() {
    const { connection, status } = charge
    if (!isActive.value || isAsking.value || !connection.value || !chargeStates[status.value].asksConnector)
      return false
    return checkConnectorReadyLoop(connection.value)
  }
  watch([charge.status, isActive], ([status, active]) => {
    if (active && chargeStates[status].asksConnector) void resumeReadyLoop()
    else stopReadyLoop()
  })

  // Which household pays

  const confirmUnpaid = () =>
    $confirm({
      confirmTitle: t('ChargingStation.ConfirmUnpaidTitle'),
      confirmText: t('ChargingStation.ConfirmUnpaidText'),
      confirmButton: t('ChargingStation.ConfirmUnpaidConfirm'),
      cancelButton: t('ChargingStation.Cancel'),
    })

  /** Resolves to whether the connection may go on. Not if a push or a link takes the user away from the question. */
  async function remindOfBill(comId: string) {
    const question = {
      confirmTitle: t('ChargingStation.ExpiringBill.Title'),
      confirmText: t('ChargingStation.ExpiringBill.Text'),
      confirmButton: t('ChargingStation.ExpiringBill.Confirm'),
      cancelButton: t('ChargingStation.Confirm2'),
    }
    const seesBill = await $confirm(question)
    if (seesBill) toBillPage(comId, 1)
    return seesBill === false
  }

  /** Whether the connection may go on. Warns about bills that are due, and refuses a household with overdue ones. */
  async function checkOverDuePaid({ comId, contractMode, households }: Attempt) {
    const isBillDue = contractMode === paidWithManagementFee && lists.hasBillDueSoon(contractMode)
    if (isBillDue && !(await remindOfBill(comId))) return false
    const [only, ...others] = households
    if (others.length || !only || !lists.tabletIsUnpaid(only.TabletId, contractMode)) return true
    if (contractMode !== paidWithManagementFee) {
      if (await confirmUnpaid()) goRecord()
      return false
    }
    const seesBills = await $confirm({
      confirmTitle: t('ChargingStation.OverdueUnpaid.Title'),
      confirmText: t('ChargingStation.OverdueUnpaid.Text'),
      confirmButton: t('ChargingStation.OverdueUnpaid.Confirm'),
      cancelButton: t('ChargingStation.Cancel'),
    })
    if (seesBills) toBillPage(comId, 2)
    return false
  }

  const connectFor = (attempt: Attempt, tabletId: Id) => {
    const { connectorSn, chargerType, contractMode, comName } = attempt
    return connectNew({ connectorSn, comName, chargerType, contractMode, tabletId })
  }

  async function connectCharging(attempt: Attempt, isWanted: () => boolean) {
    if (!(await checkOverDuePaid(attempt)) || !isWanted()) return
    const [only, ...others] = attempt.households
    if (others.length) choosing.value = attempt
    else if (only) await connectFor(attempt, only.TabletId)
  }

  const filteredTabletList = computed(() => {
    const { households = [], allowed, contractMode } = choosing.value ?? {}
    return households
      .filter(({ TabletId }) => !allowed || allowed.some((id) => String(id) === String(TabletId)))
      .map((household) => ({ ...household, isUnpaid: lists.tabletIsUnpaid(household.TabletId, contractMode) }))
  })

  const { run: chooseConnectTablet } = useAction(async (tabletId: Id) => {
    const attempt = choosing.value
    if (!attempt || lists.tabletIsUnpaid(tabletId, attempt.contractMode)) return
    void $firebaseLogEvent('進入戶別選擇器')
    await connectFor(attempt, tabletId)
    choosing.value = undefined
  })

  const tabletSelectedSheet = computed({
    get: () => choosing.value !== undefined,
    set: (isOpen) => isOpen || (choosing.value = undefined),
  })
  watch(tabletSelectedSheet, (isOpen) => isOpen || void $firebaseLogEvent('進入戶別選擇器', '關閉戶別選單'))

  // From the serial

  /** Resolves once every alert is closed, so that the scanner can go on reading. */
  const { run: connect } = useAction(async (connectorSn: string, source: Source) => {
    const isLatest = supersede()
    const isWanted = () => isLatest() && isActive.value
    await whileWaiting(whenLoaded())
    if (['charging', 'stopped'].includes(charge.status.value)) return tell(alreadyCharging)
    const checked = await whileWaiting(checkBeforeConnect(connectorSn, source, lists.householdsIn))
    if (!isWanted()) return
    if ('refusal' in checked) {
      const { message, closesScanner } = checked.refusal
      if (message) await tell(message, { comName: checked.comName ?? '' })
      if (closesScanner) isScannerOpen.value = false
      return
    }
    isScannerOpen.value = false
    void connectCharging(checked.attempt, isWanted)
  })

  function hideScanner() {
    supersede()
    isScannerOpen.value = false
  }

  async function handleClickPrivateCharge({ ConnectorSn }: PrivateConnector) {
    if (!store.onLineType) return $disconnectionShowToast()
    if (!store.loginStatus) return showMemberLoginAlert()
    void $firebaseLogEvent('私樁準備充電', '開始充電')
    const refusal = privateRefusals[charge.status.value]
    if (refusal) return tell(refusal)
    return connect(ConnectorSn, 'private')
  }

  function handleClickStopContinueCharge() {
    supersede()
    stopReadyLoop()
    charge.apply({ type: 'connectionCancelled' })
  }

  return {
    isScannerOpen,
    hideScanner,
    connect,
    stopReadyLoop,
    resumeReadyLoop,
    filteredTabletList,
    tabletSelectedSheet,
    chooseConnectTablet,
    handleClickPrivateCharge,
    handleClickStopContinueCharge,
  }
}
