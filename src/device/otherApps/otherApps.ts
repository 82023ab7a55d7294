import { ownPlugin } from '../platform'

export interface OtherApp {
  /** The app's package name on Android. */
  package: string
  /**
   * A URL with the app's own scheme. Without it the app opens on its first screen. If another app has registered the
   * same scheme, Android lets the user choose, and iOS chooses itself. Only the intercom app's scheme is bound to its
   * package, in Android's `MainActivity`.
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
