import { latestOnly } from '@/base/latestOnly'
import { evChargingConnectors, type ChargingConnectorsByCommunity } from '../endpoints/charging'
import { memberState, shared } from '../store/state'

export const useChargingStore = shared(() => {
  /** One community's public connectors, for the station information page. Empty if that is opened by its path. */
  const [chargingConnectorsData, setChargingConnectorsData] = memberState<
    Partial<ChargingConnectorsByCommunity[string]> & { CommunityId?: string }
  >({})
  return { chargingConnectorsData, setChargingConnectorsData }
})

/** The error code for a community without an electricity rate. */
export const noRate = 400031

const supersede = latestOnly()

/**
 * Loads a community's public connectors into the store, for the station information page. An answer without them keeps
 * what is known of the same community.
 */
export async function loadPublicConnectors(ComId: string) {
  const isLatest = supersede()
  const communities = (await evChargingConnectors({ ComId, ChargerType: 1 })).Data
  if (!isLatest()) return
  const { chargingConnectorsData, setChargingConnectorsData } = useChargingStore()
  const known = chargingConnectorsData.CommunityId === ComId ? chargingConnectorsData : undefined
  setChargingConnectorsData({ ...(communities?.[ComId] ?? known), CommunityId: ComId })
}
