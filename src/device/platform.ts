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

/**
 * Registers a capability of the app's own. `phone` replaces the web implementation on phones. The prefix keeps Capacitor
 * from calling a published plugin of the same name instead.
 */
export const ownPlugin = <Plugin>(name: string, web?: Implementation<Plugin>, phone = web) =>
  registerPlugin<Plugin>(`Dovrin${name}`, { web, android: phone, ios: phone })

/** Resolves to whether the call succeeded, instead of rejecting. For calls that a platform may not support. */
export const succeeded = (call: Promise<unknown>) =>
  call.then(
    () => true,
    () => false,
  )
