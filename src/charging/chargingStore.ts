import type { ChargingConnectorsByCommunity } from '@/backend/endpoints/charging'
import { memberState, shared } from '@/backend/store/state'

/** @public */
export const useChargingStore = shared(() => {
  /** One community's public connectors, for the station information page. Empty if that is opened by its path. */
  const [chargingConnectorsData] = memberState<Partial<ChargingConnectorsByCommunity[string]>>({})
  return { chargingConnectorsData }
})
