import { Capacitor, registerPlugin } from '@capacitor/core'

const name = Capacitor.getPlatform()

export const platform = name === 'android' || name === 'ios' ? name : 'web'
export const isNative = platform !== 'web'

/** A plugin's implementation in TypeScript: methods are optional and may be synchronous. */
export type ScriptPart<Plugin> = {
  [Name in keyof Plugin]?: Plugin[Name] extends (...options: infer Options) => Promise<infer Answer>
    ? (...options: Options) => Answer | Promise<Answer>
    : Plugin[Name]
}

/** Loaded at the first call if it is a function. */
type Implementation<Plugin> = ScriptPart<Plugin> | (() => Promise<ScriptPart<Plugin>>)

/** Without it, only the first import would wait for preloaded files, and later calls would overtake that one. */
function loadOnce<Plugin>(implementation?: Implementation<Plugin>) {
  if (typeof implementation !== 'function') return implementation
  let loading: Promise<ScriptPart<Plugin>> | undefined
  return () =>
    (loading ??= implementation().catch((error: unknown) => {
      loading = undefined
      throw error
    }))
}

/**
 * Registers a capability of the app's own. `phone` replaces the web implementation on phones. The prefix keeps Capacitor
 * from calling a published plugin of the same name instead.
 */
export function ownPlugin<Plugin>(name: string, web?: Implementation<Plugin>, phone = web) {
  const onPhone = loadOnce(phone)
  return registerPlugin<Plugin>(`Dovrin${name}`, { web: loadOnce(web), android: onPhone, ios: onPhone })
}

/** Resolves to whether the call succeeded, instead of rejecting. For calls that a platform may not support. */
export const succeeded = (call: Promise<unknown>) =>
  call.then(
    () => true,
    () => false,
  )
