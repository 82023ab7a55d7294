import type { ChargingConnectorsByCommunity } from '@/backend/endpoints/charging'
import { memberState, shared } from '@/backend/store/state'

export const useChargingStore = shared(() => {
  /** One community's public connectors, for the station information page. Empty if that is opened by its path. */
  const [chargingConnectorsData, setChargingConnectorsData] = memberState<
    Partial<ChargingConnectorsByCommunity[string]> & { CommunityId?: string }
  >({})
  return { chargingConnectorsData, setChargingConnectorsData }
})
