import { Capacitor, registerPlugin } from '@capacitor/core'

const name = Capacitor.getPlatform()

export const platform = name === 'android' || name === 'ios' ? name : 'web'
export const isNative = platform !== 'web'

/** A plugin's web implementation: methods are optional and may be synchronous. */
export type ScriptPart<Plugin> = {
  [Name in keyof Plugin]?: Plugin[Name] extends (...options: infer Options) => Promise<infer Answer>
    ? (...options: Options) => Answer | Promise<Answer>
    : Plugin[Name]
}

/** Registers a custom Capacitor plugin. The web implementation is used on every platform without a native one. */
export const ownPlugin = <Plugin>(
  name: string,
  implementation?: ScriptPart<Plugin> | (() => Promise<ScriptPart<Plugin>>),
) => registerPlugin<Plugin>(name, { web: implementation, android: implementation, ios: implementation })

/** Resolves to whether the call succeeded, instead of rejecting. For calls that a platform may not support. */
export const succeeded = (call: Promise<unknown>) =>
  call.then(
    () => true,
    () => false,
  )
