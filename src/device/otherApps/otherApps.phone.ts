/*
 * Finds and starts other apps through AppLauncher, which gets a package name on Android and a URL
 * on iOS; a start that fails throws, and launchApp turns that into an outcome.
 */
import { AppLauncher } from '@capacitor/app-launcher'
import { isOpenable, parseAddress } from '../openAddress'
import { platform, type ScriptPart } from '../platform'
import type { OtherApp, OtherAppsPlugin } from './otherApps'

/** iOS finds an app only by its URL scheme, and only if `Info.plist` lists it. */
const schemes: Record<string, string> = { 'com.esunbank': 'esunlaunch', 'com.zqt.intercom': 'zqtintercomapp' }

function nameOf(app: OtherApp) {
  if (platform === 'android') return app.package
  const scheme = schemes[app.package]
  return scheme ? `${scheme}://` : app.address
}

export const otherApps: ScriptPart<OtherAppsPlugin> = {
  async check(app) {
    const url = nameOf(app)
    return { isInstalled: Boolean(url && (await AppLauncher.canOpenUrl({ url })).value) }
  },
  async start(app) {
    const address = app.address ? parseAddress(app.address) : undefined
    // An empty address counts as absent and passes; an invalid or blocked one throws before any
    // app is opened.
    if (app.address && !(address && isOpenable(address))) throw new Error('The address is blocked')
    const { completed } = await AppLauncher.openUrl({ url: app.address || (nameOf(app) ?? '') })
    if (!completed) throw new Error('The app did not open')
  },
}
