import { PrivacyScreen } from '@capacitor/privacy-screen'
import { succeeded } from './platform'

/** The list of open apps doesn't show a protected app either; on iOS that is all the protection there is. */
export const allowScreenshots = (allowed: boolean) =>
  succeeded(allowed ? PrivacyScreen.disable() : PrivacyScreen.enable())
