import type { ChargingActiveObjects, ChargingConnectorsByCommunity } from '@/backend/endpoints/charging'
import { memberState, shared } from '@/backend/store/state'

export const useChargingStore = shared(() => {
  /** One community's public connectors, for the station information page. Empty if that is opened by its path. */
  const [chargingConnectorsData, setChargingConnectorsData] = memberState<
    Partial<ChargingConnectorsByCommunity[string]> & { CommunityId?: string }
  >({})
  /** The running charge. Kept until it has finished, because the server lists it late and drops it early. */
  const [order, setOrder] = memberState<Partial<NonNullable<ChargingActiveObjects['Order']>> | undefined>(undefined)
  return { order, setOrder, chargingConnectorsData, setChargingConnectorsData }
})
