/** The app's keys at the services that ask for one. */
export interface Keys {
  maintenance: string
  events: string
  pushVendor: string
  transportId?: string
  transportKey?: string
}

export const keysFrom = (settings: Record<string, unknown>): Keys => ({
  maintenance: String(settings.VITE_MAINTENANCE_KEY),
  events: String(settings.VITE_EVENTS_KEY),
  pushVendor: String(settings.VITE_PUSH_VENDOR_KEY),
  transportId: String(settings.VITE_TRANSPORT_ID),
  transportKey: String(settings.VITE_TRANSPORT_KEY),
})
