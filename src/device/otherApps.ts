import { ownPlugin } from './platform'

interface OtherApp {
  /** Only this app receives the URL, even if others have registered its scheme. */
  package: string
  address: string
}

interface OtherAppsPlugin {
  start(app: OtherApp): Promise<{ isInstalled: boolean }>
}

const OtherApps = ownPlugin<OtherAppsPlugin>('OtherApps')

/** Opens another app with a URL of its scheme. False if it isn't installed. */
export const launchApp = (app: OtherApp) =>
  OtherApps.start(app).then(
    ({ isInstalled }) => isInstalled,
    () => false,
  )
