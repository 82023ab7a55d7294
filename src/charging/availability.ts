import { t } from './texts'

/** `AvailableStatus` of connectors in use and in maintenance. */
export const inUse = 2
export const inMaintenance = 3

const statuses: Record<number, { name: Parameters<typeof t>[0]; look: 'available' | 'inUse' | 'inMaintenance' }> = {
  1: { name: 'ChargingStationInfo.Available', look: 'available' },
  [inUse]: { name: 'ChargingStationInfo.InUse', look: 'inUse' },
  [inMaintenance]: { name: 'ChargingStationInfo.InMaintenance', look: 'inMaintenance' },
  4: { name: 'ChargingStationInfo.InPrepare', look: 'available' },
}

export const displayStatusName = (status: number) => {
  const known = statuses[status]
  return known ? t(known.name) : ''
}
export const statusClass = (status: number) => statuses[status]?.look

/** How often chargers are read while somebody watches them. */
export const availabilityInterval = 15_000
