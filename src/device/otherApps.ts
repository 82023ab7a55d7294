import { ownPlugin } from './platform'

interface OtherApp {
  /** Only this app gets the address, whoever else claims to know its scheme. */
  package: string
  address: string
}

interface OtherAppsPlugin {
  start(app: OtherApp): Promise<{ isInstalled: boolean }>
}

const OtherApps = ownPlugin<OtherAppsPlugin>('OtherApps')

/** Opens another app of this phone at an address of its own scheme; false when it isn't installed. */
export const launchApp = (app: OtherApp) =>
  OtherApps.start(app).then(
    ({ isInstalled }) => isInstalled,
    () => false,
  )
