import { PrivacyScreen } from '@capacitor/privacy-screen'
import { succeeded } from './platform'

/** Blocking also hides the app's preview in the app switcher; on iOS that is the only effect. */
export const allowScreenshots = (allowed: boolean) =>
  succeeded(allowed ? PrivacyScreen.disable() : PrivacyScreen.enable())
