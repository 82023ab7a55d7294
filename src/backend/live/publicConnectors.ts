import { defineStore } from 'pinia'
import { latestOnly } from '@/base/latestOnly'
import { evChargingConnectors, type ChargingConnectorsByCommunity } from '../endpoints/charging'
import { memberRef } from '../store/state'

export const useChargingStore = defineStore('charging', () => {
  /** One community's public connectors, for the station information page. Empty if that is opened by its path. */
  const chargingConnectorsData = memberRef<Partial<ChargingConnectorsByCommunity[string]> & { CommunityId?: string }>(
    {},
  )
  return { chargingConnectorsData }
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
  const store = useChargingStore()
  const known = store.chargingConnectorsData.CommunityId === ComId ? store.chargingConnectorsData : undefined
  store.chargingConnectorsData = { ...(communities?.[ComId] ?? known), CommunityId: ComId }
}
