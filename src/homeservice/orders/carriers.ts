/*
 * Keeps the phone number and tracking addresses of the parcel carriers in one table, and lets the
 * system dial a carrier by its key there.
 */
import { EnvConfig } from '@/base/env'
import { openInSystem } from '@/device/openAddress'

/** The companies that collect parcels from the sender. */
export const carriers = {
  KTJ: { phone: '024128999', page: EnvConfig.KTJTrackingUrl, link: EnvConfig.KTJTrackingLink },
  TCat: { phone: '024128888', page: EnvConfig.TCatTrackingUrl, link: EnvConfig.TCatTrackingLink },
}

export const callCarrier = (name: keyof typeof carriers) => openInSystem(`tel:${carriers[name].phone}`)
