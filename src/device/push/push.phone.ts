import { App } from '@capacitor/app'
import { Capacitor, registerPlugin, WebPlugin } from '@capacitor/core'
import type { FirebaseMessagingPlugin, Notification } from '@capacitor-firebase/messaging'
import { Badge } from '@capawesome/capacitor-badge'
import { getDeviceInfo } from '../deviceInfo'
import { platform, succeeded } from '../platform'
import type { PushNotification } from './push'

// Importing the package's code would need Firebase's web SDK.
const Messaging = registerPlugin<FirebaseMessagingPlugin>('FirebaseMessaging')

/** A token can come by itself after a failed request: on iOS once Apple has registered the phone. */
const patience = 10_000

const filled = (...texts: unknown[]) => texts.find((text): text is string => typeof text === 'string' && text !== '')

/** A tapped push has its texts only in the data on Android. */
function toPush({ title, body, subtitle, data }: Notification, foreground: boolean): PushNotification {
  const fields = Object(data) as Record<string, unknown>
  return {
    title: filled(title, fields.title),
    message: filled(body, fields.message, fields.body),
    subtitle: filled(subtitle, fields.subtitle),
    additionalData: { ...fields, foreground },
  }
}

const idOf = ({ id, data }: Notification) =>
  filled((Object(data) as Record<string, unknown>)['gcm.message_id'], id) ?? ''

const isAboutAlarm = ({ data }: Notification) => (Object(data) as Record<string, unknown>).FeatureName === 'BA-alert'

const lastTapKey = 'lastTappedPush'

const timeToTap = 1000

/** Resolves at once while the app is open, and otherwise after the tap that may have opened it. */
const whenOpen = () =>
  new Promise<void>((resolve) => {
    if (!document.hidden) return resolve()
    const check = () => {
      if (document.hidden) return
      document.removeEventListener('visibilitychange', check)
      setTimeout(resolve, timeToTap)
    }
    document.addEventListener('visibilitychange', check)
  })

class PushPhone extends WebPlugin {
  private listening?: Promise<unknown>
  /** iOS asks the user for the permission once, at the first start. */
  private asked?: Promise<boolean>
  private token = ''
  /** Ids of pushes. iOS reports one twice if it both shows a notice and wakes the app. */
  private received = new Set<string>()

  async init() {
    this.token = ''
    // Builds without Firebase get no pushes, but the back end identifies devices by their registration.
    if (!Capacitor.isPluginAvailable('FirebaseMessaging')) return this.register((await getDeviceInfo()).uuid)
    if (platform === 'ios') this.asked ??= succeeded(this.requestPermission())
    await (this.listening ??= this.listen())
    try {
      this.register((await Messaging.getToken()).token)
    } catch (error) {
      setTimeout(() => this.token || this.fail(error), patience)
    }
  }

  private listen() {
    return Promise.all([
      Messaging.addListener('tokenReceived', ({ token }) => this.register(token)),
      Messaging.addListener('notificationActionPerformed', ({ notification }) => this.open(notification)),
      // a push without a notice also arrives while the app is in the background
      Messaging.addListener('notificationReceived', ({ notification }) => void this.receive(notification)),
    ])
  }

  private open(notification: Notification) {
    const id = idOf(notification)
    // Android repeats the tap when the user returns to an app that it has ended.
    if (id && id === localStorage.getItem(lastTapKey)) return
    try {
      localStorage.setItem(lastTapKey, id)
    } catch {
      // The storage is full, and the push opens all the same.
    }
    this.received.add(id)
    // Android starts the app with the push's data, and any other app can do the same.
    const push = { ...toPush(notification, false), isForgeable: platform === 'android' }
    this.notifyListeners('notification', push, true)
  }

  private async receive(notification: Notification) {
    // Unlike Android, iOS has shown it, and the host lists what is open. Below the phone's camera, the app is hidden but active.
    if (platform === 'ios' && document.hidden && isAboutAlarm(notification) && !(await App.getState()).isActive) return
    await whenOpen()
    const id = idOf(notification)
    if (id && this.received.has(id)) return
    this.received.add(id)
    this.notifyListeners('notification', toPush(notification, true), true)
  }

  private register(registrationId: string) {
    if (registrationId === this.token) return
    this.token = registrationId
    this.notifyListeners('registration', { registrationId }, true)
  }

  private fail(error: unknown) {
    const text = error instanceof Error ? error.message : String(error)
    const message = /SERVICE_NOT_AVAILABLE/.exec(text)?.[0] ?? text
    this.notifyListeners('error', { message }, true)
  }

  async hasPermission() {
    await this.asked
    return { isEnabled: (await Messaging.checkPermissions()).receive === 'granted' }
  }

  async requestPermission() {
    return { isEnabled: (await Messaging.requestPermissions()).receive === 'granted' }
  }

  async createChannel(channel: { id: string; description: string }) {
    await Messaging.createChannel({ ...channel, name: channel.description })
  }

  async deleteChannel(channel: { id: string }) {
    await Messaging.deleteChannel(channel)
  }

  async setBadge(badge: { count: number }) {
    if (platform === 'android') return Badge.set(badge)
    // Before the answer, the badge plugin would ask for badges alone, and pushes would stay silent.
    if (!(await this.asked)) return
    // iOS clears all notifications together with the badge, so it keeps counting those of alarms.
    const { notifications } = await Messaging.getDeliveredNotifications()
    await Badge.set({ count: badge.count + notifications.filter(isAboutAlarm).length })
  }
}

export const pushPhone = new PushPhone()
