/** The app's keys at the services that ask for one. */
export interface Keys {
  maintenance: string
  events: string
  pushVendor: string
}

export const keysFrom = (settings: Record<string, unknown>): Keys => ({
  maintenance: String(settings.VITE_MAINTENANCE_KEY),
  events: String(settings.VITE_EVENTS_KEY),
  pushVendor: String(settings.VITE_PUSH_VENDOR_KEY),
})
