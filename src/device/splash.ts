import { SplashScreen } from '@capacitor/splash-screen'
import { worked } from './platform'

export const hideSplash = () => worked(SplashScreen.hide())
