/*
 * Hides the native splash screen, passing the plugin's promise through `succeeded`.
 */
import { SplashScreen } from '@capacitor/splash-screen'
import { succeeded } from './platform'

export const hideSplash = () => succeeded(SplashScreen.hide())
