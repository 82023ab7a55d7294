import { AndroidSettings, IOSSettings, NativeSettings } from 'capacitor-native-settings'
import { deviceAlert } from '../dialogs/dialogs'
import { isNative, succeeded } from '../platform'
import { t } from './texts'

const appPage = { optionAndroid: AndroidSettings.ApplicationDetails, optionIOS: IOSSettings.App }

/** Opens the app's page in the system settings. Where that can't be done, a dialog explains the way there. */
export async function openAppSettings(): Promise<{ outcome: 'opened' | 'explained' }> {
  if (await succeeded(NativeSettings.open(appPage))) return { outcome: 'opened' }
  await deviceAlert({
    title: t('AppSettings.Title'),
    message: t(isNative ? 'AppSettings.OnPhone' : 'AppSettings.InBrowser'),
    button: t('General.UnderStand'),
  })
  return { outcome: 'explained' }
}
