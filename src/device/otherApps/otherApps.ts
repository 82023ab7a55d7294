import { ownPlugin } from '../platform'

export interface OtherApp {
  /** The app's package name on Android. */
  package: string
  /**
   * A URL with the app's own scheme. Without it the app opens on its first screen. The phone can't be told which app
   * gets it: if another one has registered the same scheme, Android lets the user choose, and iOS chooses itself.
   */
  address?: string
}

export interface OtherAppsPlugin {
  check(app: OtherApp): Promise<{ isInstalled: boolean }>
  start(app: OtherApp): Promise<void>
}

// A browser can't tell which app would get an address, so it finds none. The sandbox simulates installed apps.
const OtherApps = ownPlugin<OtherAppsPlugin>(
  'OtherApps',
  import.meta.env.VITE_PHONE_STAND_INS ? async () => (await import('./otherApps.web')).otherApps : undefined,
  async () => (await import('./otherApps.phone')).otherApps,
)

export const isAppInstalled = (app: OtherApp) =>
  OtherApps.check(app).then(
    ({ isInstalled }) => isInstalled,
    () => false,
  )

export async function launchApp(app: OtherApp): Promise<{ outcome: 'launched' | 'notInstalled' | 'failed' }> {
  if (!(await isAppInstalled(app))) return { outcome: 'notInstalled' }
  return OtherApps.start(app).then(
    () => ({ outcome: 'launched' }),
    () => ({ outcome: 'failed' }),
  )
}
