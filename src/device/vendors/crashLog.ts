/*
 * Passes messages, errors, keys and the user id to Crashlytics. In a browser, development builds
 * print them to the console instead.
 */
import { registerPlugin } from '@capacitor/core'
import type { FirebaseCrashlyticsPlugin } from '@capacitor-firebase/crashlytics'
import { succeeded } from '../platform'

const print = (entry: object) => {
  // Only the values are printed: `{ key: 'tab', value: 'home', type: 'string' }` becomes `[crash
  // log] tab home string`.
  console.debug('[crash log]', ...Object.values<string>({ ...entry }))
}
const developerConsole = { log: print, recordException: print, setCustomKey: print, setUserId: print }

const Crashlytics = registerPlugin<FirebaseCrashlyticsPlugin>('FirebaseCrashlytics', {
  web: import.meta.env.DEV ? developerConsole : undefined,
})

export const crashLog = {
  write: (message: string) => succeeded(Crashlytics.log({ message })),
  // Name and message go out as one text, such as `TypeError: x is null`.
  recordError: (name: string, message: string) =>
    succeeded(Crashlytics.recordException({ message: `${name}: ${message}` })),
  setKey: (key: string, value: string) => succeeded(Crashlytics.setCustomKey({ key, value, type: 'string' })),
  setUserId: (userId: string) => succeeded(Crashlytics.setUserId({ userId })),
}
