import { registerPlugin } from '@capacitor/core'
import type { FirebaseAnalyticsPlugin } from '@capacitor-firebase/analytics'
import { succeeded } from '../platform'

// Importing the package's code would need Firebase's web SDK.
const Analytics = registerPlugin<FirebaseAnalyticsPlugin>('FirebaseAnalytics')

/** Every call resolves to false where analytics isn't available. */
export const analytics = {
  logEvent: (name: string, params: Record<string, string | number> = {}) =>
    succeeded(Analytics.logEvent({ name, params })),
  setScreen: (screenName: string) => succeeded(Analytics.setCurrentScreen({ screenName })),
  setUserId: (userId: string) => succeeded(Analytics.setUserId({ userId })),
  setUserProperty: (key: string, value: string) => succeeded(Analytics.setUserProperty({ key, value })),
  enable: () => succeeded(Analytics.setEnabled({ enabled: true })),
}
