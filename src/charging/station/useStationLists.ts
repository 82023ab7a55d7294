/*
 * Holds the data behind the station page: which households can charge, which bills are open, and
 * the public and private chargers. `loadAll` fetches payments and chargers, while households load
 * separately and are asked for again by `householdsIn` when a community has none. The public
 * summary also decides whether private chargers are requested, through the shared
 * `hasPrivateConnectors`. The bill checks answer from the payment statuses fetched last.
 */
import { computed, ref, shallowRef } from 'vue'
import { listOf } from '@/base/data'
import { communityMainGetCommunityInfo, readCommunityInfo } from '@/backend/community/communityList'
import {
  evChargingConnectors,
  evChargingConnectorsSummary,
  evChargingDeviceTabletsPaymentStatus,
  type ChargingConnectorsByCommunity,
  type TabletPaymentStatus,
} from '@/backend/endpoints/charging'
import { getCommunityService } from '@/backend/endpoints/communities'
import { dataOf, errorCode, listFrom, type Id } from '@/backend/http'
import { noRate } from '@/backend/live/publicConnectors'
import type { CommunityInfo } from '@/backend/records/households'
import { $showToast } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { t } from '../texts'
import { tell } from './stationMessages'

const chargingService = 23
const noManagementFee = 400038
const overdue = 1
const dueSoon = 2

export type StationHousehold = Pick<CommunityInfo, 'TabletId' | 'TabletNote'>

/**
 * Turns the object keyed by community into one flat list: two communities with 2 and 3 connectors
 * give 5 rows. The community's fields are spread in last, so they win over fields of the same name
 * on a connector.
 */
const withCommunity = (communities: ChargingConnectorsByCommunity) =>
  Object.entries(communities).flatMap(([CommunityId, community]) => {
    if (!community) return []
    const { CommunityName, Connectors, Pricing } = community
    return listOf(Connectors).map((connector) => ({ ...connector, CommunityId, CommunityName, Pricing }))
  })
export type PrivateConnector = ReturnType<typeof withCommunity>[number]

/** The households, bills and chargers that the station page works with. */
export function useStationLists() {
  /** By community id, only where the community offers charging. */
  const tabletList = shallowRef<Partial<Record<string, StationHousehold[]>>>()
  const deviceTabletsPaymentStatuses = shallowRef<TabletPaymentStatus[]>([])
  // Starts as true so that the first load can ask for private chargers without waiting for the
  // summary, which then corrects it.
  const hasPrivateConnectors = ref(true)

  async function tabletListValue({ isFresh = false } = {}) {
    const { CommunityServices } = dataOf(await getCommunityService({ CommunityServiceTypeId: chargingService }))
    const rows = isFresh ? listFrom(await communityMainGetCommunityInfo()) : await readCommunityInfo()
    // Only the services that are checked count; a community that is listed but not checked gets no
    // entry.
    const enabled = listOf(CommunityServices).filter(({ isCheck }) => isCheck)
    if (!enabled.length) return
    // Ids are compared as text, so 12 matches '12'. A community without matching rows gets an
    // empty list, which `householdsIn` treats as a reason to ask the host.
    tabletList.value = Object.fromEntries(
      enabled.map(({ comId }) => [comId, rows.filter(({ Id }) => String(Id) === String(comId))]),
    )
  }

  async function fetchDeviceTabletsPaymentStatus() {
    const { DevicesTabletsPaymentStatuses } = dataOf(await evChargingDeviceTabletsPaymentStatus())
    deviceTabletsPaymentStatuses.value = listOf(DevicesTabletsPaymentStatuses)
  }

  // Mode and state must match on the same payment: one overdue in mode 1 beside one due soon in
  // mode 2 doesn't make mode 2 overdue.
  const hasPayment = ({ Payments }: TabletPaymentStatus, mode: number, state: number) =>
    listOf(Payments).some(({ ContractMode, PaymentState }) => ContractMode === mode && PaymentState === state)

  // Without a contract mode the answer is false, whatever the tablet owes.
  const tabletIsUnpaid = (tablet: Id, contractMode?: number) =>
    contractMode !== undefined &&
    deviceTabletsPaymentStatuses.value.some(
      (status) => String(status.TabletId) === String(tablet) && hasPayment(status, contractMode, overdue),
    )
  const hasBillDueSoon = (contractMode: number) =>
    deviceTabletsPaymentStatuses.value.some((status) => hasPayment(status, contractMode, dueSoon))
  const isTabletOnlinePaymentUnpaid = computed(() =>
    deviceTabletsPaymentStatuses.value.some((status) => hasPayment(status, 1, overdue)),
  )

  const publicStations = useLoad(
    async () => {
      const summary = dataOf(await evChargingConnectorsSummary())
      // Set with each summary that arrives, so refreshing the public list also keeps this flag up
      // to date.
      hasPrivateConnectors.value = summary.HasPrivateConnectors
      return listOf(summary.PublicConnectorSummary)
    },
    [],
    // The other tab may be in front.
    { immediate: false, onError: () => $showToast(t('ChargingStation.ConnectorsSummaryFailed')) },
  )

  const privateConnectors = useLoad(
    async () => withCommunity((await evChargingConnectors({ ChargerType: 2 })).Data ?? {}),
    [],
    {
      immediate: false,
      // Only a missing rate is explained to the member; other failures show nothing from here.
      onError: (error) =>
        errorCode(error) === noRate &&
        tell({
          title: 'ChargingStation.NoSetPrivateRateAlertTitle',
          text: 'ChargingStation.NoSetPrivateRateAlertDes',
          button: 'ChargingStation.NoSetRateAlertConfirm',
        }),
    },
  )

  // Used as the catch of the payment request, so that a failure there doesn't make `loadAll` fail.
  // The statuses known before stay in use.
  function onPaymentError(error: unknown) {
    if (errorCode(error) !== noManagementFee) return
    void tell({
      title: 'ChargingStation.NoManagementFee.Title',
      text: 'ChargingStation.NoManagementFee.Text',
      button: 'ChargingStation.NoSetRateAlertConfirm',
    })
  }

  /** The member's households in a community. Before there are none, the host is asked: the phone's own list may be old. */
  async function householdsIn(comId: string) {
    // An unknown community and an empty list are treated alike. A failed request reaches the
    // caller here, unlike in `loadHouseholds`.
    if (!tabletList.value?.[comId]?.length) await tabletListValue({ isFresh: true })
    return tabletList.value?.[comId] ?? []
  }

  async function loadAll() {
    // Remembered because `publicStations.load` may change the flag while the requests run.
    const asksForPrivate = hasPrivateConnectors.value
    await Promise.all([
      fetchDeviceTabletsPaymentStatus().catch(onPaymentError),
      publicStations.load(),
      asksForPrivate && privateConnectors.load(),
    ])
    // Catches up when the flag was false at the start and the summary has turned it true. If it
    // was true from the start, the private chargers were requested above and aren't loaded twice.
    if (!asksForPrivate && hasPrivateConnectors.value) await privateConnectors.load()
  }

  return {
    householdsIn,
    publicStations,
    privateConnectors,
    hasPrivateConnectors,
    isTabletOnlinePaymentUnpaid,
    tabletIsUnpaid,
    hasBillDueSoon,
    /** A failure keeps the households that are known. */
    loadHouseholds: () => tabletListValue().catch(() => {}),
    loadAll,
  }
}
