import type { PluginListenerHandle } from '@capacitor/core'
import { pushWeb } from './push.web'
import { ownPlugin, succeeded } from '../platform'

export interface PushNotification {
  title?: string
  message?: string
  subtitle?: string
  /** Another app on the phone could have made it up, so it isn't trusted. */
  isForgeable?: boolean
  /** `foreground` is true if the push arrived while the app was open, false if the user tapped its notification. */
  additionalData: { foreground: boolean; [field: string]: unknown }
}

interface PushEvents {
  registration: { registrationId: string }
  notification: PushNotification
  error: { message: string }
}

interface PushChannel {
  id: string
  description: string
  importance: number
  vibration: boolean
}

interface PushOptions {
  android: { icon: string; iconColor: string }
}

/** Events are buffered until the first listener is added. */
interface PushPlugin {
  init(options: PushOptions): Promise<void>
  createChannel(channel: PushChannel): Promise<void>
  deleteChannel(channel: { id: string }): Promise<void>
  hasPermission(): Promise<{ isEnabled: boolean }>
  requestPermission(): Promise<{ isEnabled: boolean }>
  setBadge(badge: { count: number }): Promise<void>
  addListener<Name extends keyof PushEvents>(
    name: Name,
    handler: (event: PushEvents[Name]) => void,
  ): Promise<PluginListenerHandle>
  removeAllListeners(): Promise<void>
}

export interface PushInstance {
  addEventListener<Name extends keyof PushEvents>(name: Name, handler: (event: PushEvents[Name]) => void): PushInstance
}

const Push = ownPlugin<PushPlugin>('Push', pushWeb, async () => (await import('./push.phone')).pushPhone)

let newest: PushInstance | undefined

/** Registers for push notifications. Earlier instances stop receiving events. */
export function initPush(options: PushOptions): PushInstance {
  const instance: PushInstance = {
    addEventListener(name, handler) {
      if (instance === newest) void Push.addListener(name, handler)
      return instance
    },
  }
  newest = instance
  void succeeded(Push.removeAllListeners())
  void succeeded(Push.init(options))
  return instance
}

export const createPushChannel = (channel: PushChannel) => succeeded(Push.createChannel(channel))
export const deletePushChannel = (id: string) => succeeded(Push.deleteChannel({ id }))

/** Clears the badge on the app icon. */
export const clearBadge = () => succeeded(Push.setBadge({ count: 0 }))

export const hasPushPermission = (): Promise<boolean> =>
  Push.hasPermission().then(
    ({ isEnabled }) => isEnabled,
    () => false,
  )

/** Resolves when the user has answered the permission prompt. */
export const requestPushPermission = () => succeeded(Push.requestPermission())
