import { listOf } from '@/base/data'
import { evChargingConnectorAllowList, evChargingConnectorsInfo } from '@/backend/endpoints/charging'
import { dataOf, errorCode, type Id } from '@/backend/http'
import { loadPublicConnectors, noRate } from '@/backend/live/publicConnectors'
import { connectorProblem, noHousehold, noRateAlert, unknownCode, wrongQrCode, type Message } from './stationMessages'
import type { StationHousehold } from './useStationLists'

/** Where a connector's serial comes from. A link counts as scanned. */
export type Source = 'scanned' | 'typed' | 'private'

/** A connector that the member may try, before it has answered for one of their households. */
export interface Attempt {
  connectorSn: string
  comId: string
  comName: string
  chargerType: number
  contractMode?: number
  /** The member's households in the connector's community. */
  households: StationHousehold[]
  /** The households that may use a private charger. */
  allowed?: Id[]
}

export interface Refusal {
  message?: Message
  /** The scanner closes, because no other code of this community would work either. */
  closesScanner?: boolean
}

const unknownConnector = 404009
const isPrivate = 2

async function readInfo(connectorSn: string) {
  try {
    return dataOf(await evChargingConnectorsInfo(connectorSn))
  } catch (error) {
    if (errorCode(error) === unknownConnector) return undefined
    throw error
  }
}

async function hasRates(comId: string) {
  try {
    await loadPublicConnectors(comId)
    return true
  } catch (error) {
    if (errorCode(error) === noRate) return false
    throw error
  }
}

async function allowedHouseholds(ConnectorSn: string) {
  const { Tablets } = dataOf(await evChargingConnectorAllowList({ ConnectorSn }))
  return listOf(Tablets).map(({ TabletId }) => TabletId)
}

const notFound: Record<Source, Message | undefined> = { scanned: wrongQrCode, typed: unknownCode, private: undefined }

/** Resolves to an attempt, or to why there can be none. Rejects when a request fails. */
export async function checkBeforeConnect(
  connectorSn: string,
  source: Source,
  householdsIn: (comId: string) => Promise<StationHousehold[]>,
): Promise<{ attempt: Attempt } | { refusal: Refusal; comName?: string }> {
  const info = await readInfo(connectorSn)
  if (!info) return { refusal: { message: notFound[source] } }
  const problem = connectorProblem(info)
  if (problem) return { refusal: { message: problem } }

  const { ComId: comId, ComName: comName, ChargerType: chargerType } = info
  const households = await householdsIn(comId)
  if (!households.length) return { refusal: { message: noHousehold, closesScanner: true }, comName }
  const [contractMode, ...otherModes] = listOf(info.ContractModes)
  if (otherModes.length) return { refusal: { message: { title: 'ChargingStation.ContractModeError' } } }
  if (source !== 'private' && !(await hasRates(comId))) return { refusal: { message: noRateAlert } }

  // A single household needs no choice, and the charger itself refuses one without access.
  const needsChoice = chargerType === isPrivate && households.length > 1
  const allowed = needsChoice ? await allowedHouseholds(connectorSn) : undefined
  return { attempt: { connectorSn, comId, comName, chargerType, contractMode, households, allowed } }
}
