/*
 * Runs the charging station page: it loads the charge, the households and the charger lists, moves
 * the sheet to the step that fits the charge, and carries out what a link asked for. Entering the
 * page goes through `enter`, which waits for `load` before it connects to a linked charger.
 * `isActive` limits list refreshes and linked connections to a page that is in front, loaded and
 * online. The connecting and control helpers work on the same `charge` and `lists` that are made
 * here.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { $sleep } from '@/base/data'
import type { Id } from '@/backend/http'
import { loadPublicConnectors, noRate } from '@/backend/live/publicConnectors'
import { useAppStore } from '@/backend/store/appStore'
import { $alert, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { readEvery } from '@/shell/page/readEvery'
import { useAction } from '@/shell/page/useAction'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { onBackPage, useBackKey } from '@/shell/router/backKey'
import { signInFor } from '@/shell/router/screens'
import { dropQuery } from '@/shell/router/views'
import { connectorSnOf } from '@/navigation/links/chargerCode'
import { availabilityInterval } from '../availability'
import { showMemberLoginAlert } from '../showMemberLoginAlert'
import { t } from '../texts'
import { chargeStates } from './chargeState'
import { scanRefusals, tell, wrongQrCode } from './stationMessages'
import type { SheetStep } from './sheetSteps'
import { useCharge } from './useCharge'
import { useChargeControls } from './useChargeControls'
import { useConnecting } from './useConnecting'
import { useStationLists } from './useStationLists'

/** A mark that the schedule page has left; it is removed. */
function takeMark(key: string) {
  // Only a missing key counts as unset, so a mark with an empty text still counts. Removing it at
  // once makes it good for one reading.
  const isSet = localStorage.getItem(key) !== null
  localStorage.removeItem(key)
  return isSet
}

/** The charging station page. `query` is what a link wants it to do: connect to a charger, or show a community. */
export function useStation(query: Partial<Record<string, string>>) {
  const store = useAppStore()
  const navigation = usePageNavigation()
  const isLoaded = ref(false)
  const pageLoading = ref(true)
  /** Starts where it will most likely stay, so that it doesn't move by itself once the page has loaded. */
  const sheetStep = ref<SheetStep>(store.chargingCard ? 1 : 2)
  // Replaced as a whole by `forgetLink`, so a later entry finds neither a community nor a charger
  // in it.
  const link = shallowRef(query)

  const { isInFront, view } = usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen('社區充電')
      // Keeps `isActive` false until `loadAll` has finished, so a change of status meanwhile
      // doesn't refresh lists that are being loaded anyway.
      isLoaded.value = false
      if (takeMark('fromSchedulePage')) pageLoading.value = true
    },
    pageAfterIn: () => void enter(),
    pageBeforeOut: () => charge.stopReading(),
  })
  const isActive = computed(() => isInFront.value && isLoaded.value && Boolean(store.onLineType))

  const lists = useStationLists()
  // Undefined until a pane is chosen, and read as 'public' until then. `loadAll` fills in
  // 'private' with `??=`, which leaves a pane that was already chosen alone.
  const chosenPane = ref<'private' | 'public'>()
  const pane = computed({
    get: () => chosenPane.value ?? 'public',
    set: (chosen) => (chosenPane.value = chosen),
  })
  const charge = useCharge(isActive, (id: Id) => navigation.open('chargingRecordInfo', { id }))
  // The latest load. `whenLoaded` looks it up when called, so a caller waits for the load of that
  // moment; before the first one it resolves at once.
  let loading = Promise.resolve()
  const whenLoaded = () => loading
  const connecting = useConnecting({ charge, lists, isActive, whenLoaded, goRecord, toBillPage })
  const controls = useChargeControls({ charge, connecting, lists, navigation })

  function refreshLists() {
    void lists.publicStations.refresh()
    // Goes by the last known summary: the public refresh started above brings a new value too late
    // for this round, and it counts from the next.
    if (lists.hasPrivateConnectors.value) void lists.privateConnectors.refresh()
  }

  watch(charge.status, (status) => {
    // A state without a sheet step leaves the sheet where it is.
    const step = chargeStates[status].sheetStep
    if (step) sheetStep.value = step
    // A charge occupies its charger; a schedule that has failed or a cancelled connection frees it.
    if (isActive.value && (status === 'idle' || status === 'charging')) refreshLists()
  })

  // Step 3 goes back to step 1 within the page; from the other steps the key goes to `onBackPage`.
  useBackKey(() => (sheetStep.value === 3 ? (sheetStep.value = 1) : onBackPage()))

  // Steps 2 and 3 count as showing the list, so the timed refresh rests at step 1.
  const isListShown = () => isActive.value && sheetStep.value > 1
  readEvery(availabilityInterval, isListShown, refreshLists)

  async function loadAll() {
    // Taken before the requests, because the answer is needed again after them, when the charge
    // may have been read.
    const isFirstLoad = !charge.isRead.value
    if (isFirstLoad) pageLoading.value = true
    const keepsConnection = takeMark('fromSchedulePageUnSetting')
    // False while the link still names a charger to connect to. `enter` forgets the link only
    // after this load, so later loads pass true.
    const tellsEnd = !link.value.connectorSn
    const readCharge = charge.fetchChargingStatus({ keepsConnection, tellsEnd })
    // The sheet step needs the status and the pane needs `hasPrivateConnectors`, so both are
    // settled only after all three requests, which run side by side.
    await Promise.all([lists.loadHouseholds(), readCharge, lists.loadAll()])
    isLoaded.value = true
    // Idle puts the sheet at step 2 on every load. In other states only the first load sets step
    // 1, so a later load doesn't pull back a sheet that has been moved.
    if (charge.status.value === 'idle') sheetStep.value = 2
    else if (isFirstLoad) sheetStep.value = 1
    if (lists.hasPrivateConnectors.value) chosenPane.value ??= 'private'
    pageLoading.value = false
  }
  const load = () => (loading = loadAll())

  /** Neither a return to the page nor a rebuilt one does again what the link wanted. */
  function forgetLink() {
    link.value = {}
    dropQuery(view.value)
  }

  async function enter() {
    if (navigation.backIfOffline()) return
    const { comId, connectorSn } = link.value
    // Read before `forgetLink` empties the link. The info page opens beside the load below, half a
    // second later, and only if this page is still in front.
    if (comId) {
      forgetLink()
      void $sleep(500).then(() => (isInFront.value ? goInfo(comId) : undefined))
    }
    await (connectorSn ? whileWaiting(load()) : load())
    // Leaves the link in place when the page has been left or is offline, so the next entry tries
    // the connection again.
    if (!connectorSn || !isActive.value) return
    forgetLink() // not before: an expired session has closed the page by now, and the sign-in opens it again
    const connect = () => connecting.connect(connectorSn, 'scanned')
    await (store.loginStatus ? connect() : signInFor(showMemberLoginAlert, connect))
  }

  // After signing in from one of the page's own alerts.
  watch(
    () => store.loginStatus,
    () => void load(),
  )

  const { run: goInfo } = useAction(
    async (comId: string) => {
      // Comes before the navigation, so an error with the code `noRate` shows the alert below
      // instead of opening the info page.
      await whileWaiting(loadPublicConnectors(comId))
      void $firebaseLogEvent('社區充電站', '即時查看')
      return () => navigation.open('chargingStationInfo')
    },
    {
      errors: {
        [noRate]: () =>
          $alert({
            alertTitle: t('ChargingStation.GoInfoNoSetRateAlertTitle'),
            alertText: t('ChargingStation.GoInfoNoSetRateAlertContent'),
            confirmButton: t('ChargingStation.GoInfoNoSetRateAlertConfirm'),
          }),
      },
    },
  )

  function goRecord() {
    if (!store.onLineType) return $disconnectionShowToast()
    void $firebaseLogEvent('社區充電', '充電紀錄')
    navigation.open('chargingRecord')
  }

  function toBillPage(comId: string, tab: 1 | 2) {
    navigation.open('billList', {}, { query: { comId, tab } })
  }

  const { run: handleClickOpenScan } = useAction(async () => {
    if (!store.loginStatus) return showMemberLoginAlert()
    void $firebaseLogEvent('社區充電', '掃描啟動_in-app')
    if (scanRefusals[charge.status.value]) await whileWaiting(charge.readNow()) // what stands in the way may be over
    if (!isInFront.value) return
    // Looked up again, because the reading above may have changed the status. A status without a
    // refusal opens the scanner with no extra request.
    const refusal = scanRefusals[charge.status.value]
    if (refusal) return tell(refusal)
    connecting.isScannerOpen.value = true
  })

  /** Gets what the scanner has read, or the member has typed. */
  async function onRead({ text, format }: { text: string; format: string }) {
    // Typed text is passed on as it is, while scanned text must first yield a charger number
    // through `connectorSnOf`.
    if (format === 'typed') return connecting.connect(text, 'typed')
    const connectorSn = connectorSnOf(text)
    void $firebaseLogEvent('掃描啟動', connectorSn ? 'QR code正確' : 'QR code錯誤')
    if (connectorSn) return connecting.connect(connectorSn, 'scanned')
    await tell(wrongQrCode)
  }

  return {
    pageLoading,
    sheetStep,
    pane,
    charge,
    lists,
    connecting,
    controls,
    load,
    goInfo,
    goRecord,
    handleClickOpenScan,
    onRead,
  }
}
