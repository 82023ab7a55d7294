import { ownPlugin, succeeded } from '../platform'

type Parameters = Record<string, string | number>

interface AnalyticsPlugin {
  logEvent(event: { name: string; parameters: Parameters }): Promise<void>
  setScreen(screen: { name: string }): Promise<void>
  setUserId(user: { id: string }): Promise<void>
  setUserProperty(property: { name: string; value: string }): Promise<void>
  enable(): Promise<void>
}

const Analytics = ownPlugin<AnalyticsPlugin>('Analytics')

/** Every call resolves to false where analytics isn't available. */
export const analytics = {
  logEvent: (name: string, parameters: Parameters = {}) => succeeded(Analytics.logEvent({ name, parameters })),
  setScreen: (name: string) => succeeded(Analytics.setScreen({ name })),
  setUserId: (id: string) => succeeded(Analytics.setUserId({ id })),
  setUserProperty: (name: string, value: string) => succeeded(Analytics.setUserProperty({ name, value })),
  enable: () => succeeded(Analytics.enable()),
}
