import { Capacitor, registerPlugin } from '@capacitor/core'

const name = Capacitor.getPlatform()

export const platform = name === 'android' || name === 'ios' ? name : 'web'
export const isNative = platform !== 'web'

/** A plugin's part in JavaScript may lack operations, and may answer at once where the plugin promises an answer. */
export type ScriptPart<Plugin> = {
  [Name in keyof Plugin]?: Plugin[Name] extends (...options: infer Options) => Promise<infer Answer>
    ? (...options: Options) => Answer | Promise<Answer>
    : Plugin[Name]
}

/** A plugin of our own: the implementation given here serves every platform that has no native part for it. */
export const ownPlugin = <Plugin>(
  name: string,
  implementation?: ScriptPart<Plugin> | (() => Promise<ScriptPart<Plugin>>),
) => registerPlugin<Plugin>(name, { web: implementation, android: implementation, ios: implementation })

/** Whether a call that a platform may be unable to serve went through. */
export const succeeded = (call: Promise<unknown>) =>
  call.then(
    () => true,
    () => false,
  )
