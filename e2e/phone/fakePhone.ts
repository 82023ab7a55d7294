import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { readPluginHeaders, type Platform } from './pluginHeaders.ts'

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- what a plugin takes and gives has no common type
type Data = any

interface Call {
  callbackId: string
  pluginId: string
  methodName: string
  options: Data
}

/** Values, or functions of a call's options, by "Plugin.method". A function that throws rejects the call. */
type Answers = Record<string, unknown>

const devices = {
  android: { manufacturer: 'Google', model: 'Pixel 9', osVersion: '15', operatingSystem: 'android' },
  ios: { manufacturer: 'Apple', model: 'iPhone17,1', osVersion: '18.5', operatingSystem: 'ios' },
}

/** What every start of the app asks for. */
const usualAnswers = (platform: Platform): Answers => ({
  'App.getLaunchUrl': {},
  'Badge.set': {},
  'Device.getId': { identifier: `5a4db0c5-${platform}` },
  'Device.getInfo': { platform, ...devices[platform] },
  'FirebaseMessaging.checkPermissions': { receive: 'granted' },
  // A new token would make the phone register anew in the middle of a journey.
  'FirebaseMessaging.getToken': () => new Promise(() => {}),
  'FirebaseMessaging.requestPermissions': { receive: 'granted' },
  'Keyboard.hide': {},
  'Keyboard.setAccessoryBarVisible': {},
  'LocalNotifications.getPending': { notifications: [] },
  'Network.getStatus': { connected: true, connectionType: 'wifi' },
  'PrivacyScreen.disable': {},
  'PrivacyScreen.enable': {},
  'ScreenOrientation.lock': {},
  'SplashScreen.hide': {},
  'StatusBar.setBackgroundColor': {},
  'StatusBar.setStyle': {},
  'TextZoom.getPreferred': { value: 1 },
  'TextZoom.set': {},
})

/** Capacitor's own script for the web view, between what the native side puts before and after it. */
function bridgeScript(platform: Platform) {
  const folder = platform === 'android' ? 'android/capacitor/src/main' : 'ios/Capacitor/Capacitor'
  const receiver =
    platform === 'android'
      ? 'window.androidBridge = { postMessage: (call) => callPhone(JSON.parse(call)) }'
      : 'window.webkit = { messageHandlers: { bridge: { postMessage: (call) => callPhone(call) } } }'
  return `if (window === top && !location.pathname.startsWith('/sandbox/') && location.protocol === 'http:') {
    ${receiver}
    window.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} }
    ${readFileSync(`node_modules/@capacitor/${folder}/assets/native-bridge.js`, 'utf8')}
    Capacitor.PluginHeaders = ${JSON.stringify(readPluginHeaders(platform))}
    callPhone()
  }`
}

/** Makes the app that `page` opens next run as on a phone. Plugins answer as `phone.answers` says, or else reject. */
export async function createPhone(page: Page, platform: Platform) {
  const answers = usualAnswers(platform)
  const calls: Call[] = []
  let listeners: { event: string; callbackId: string }[] = []
  let waiting: { event: string; data: Data }[] = []

  const send = (...results: object[]) =>
    page.evaluate((results) => {
      const { Capacitor } = window as unknown as { Capacitor: { fromNative(result: object): void } }
      for (const result of results) Capacitor.fromNative(result)
    }, results)

  async function deliver() {
    const isHeard = ({ event }: { event: string }) => listeners.some((listener) => listener.event === event)
    const ready = waiting.filter(isHeard)
    waiting = waiting.filter((event) => !isHeard(event))
    const results = ready.flatMap(({ event, data }) =>
      listeners
        .filter((listener) => listener.event === event)
        .map(({ callbackId }) => ({ callbackId, success: true, save: true, data })),
    )
    if (results.length) await send(...results)
  }

  async function answer({ pluginId, methodName, options }: Call) {
    const method = `${pluginId}.${methodName}`
    if (!(method in answers)) throw new Error(`The fake phone has no answer for ${method}`)
    const found = answers[method]
    return (await (typeof found === 'function' ? found(options) : found)) as unknown
  }

  async function take(call?: Call) {
    if (!call) {
      listeners = [] // the app has started anew
      return
    }
    const { callbackId, pluginId, methodName, options } = call
    if (pluginId === 'Console') return
    const event = `${pluginId}.${options.eventName}`
    if (methodName === 'addListener') {
      listeners.push({ event, callbackId })
      await deliver()
    } else if (methodName === 'removeListener')
      listeners = listeners.filter((listener) => listener.callbackId !== options.callbackId)
    else {
      calls.push(call)
      if (methodName === 'removeAllListeners')
        listeners = listeners.filter((listener) => !listener.event.startsWith(`${pluginId}.`))
      const result = await answer(call).then(
        (data) => ({ success: true, data }),
        (error: unknown) => {
          const { message, code } = error as Error & { code?: string }
          return { success: false, error: { message, code } }
        },
      )
      await send({ ...result, callbackId, pluginId, methodName })
    }
  }

  // The answer comes by itself. A page that has been left can't take it.
  await page.exposeFunction('callPhone', (call?: Call) => void take(call).catch(() => {}))
  await page.addInitScript(bridgeScript(platform))

  return {
    platform,
    answers,
    /** The options of every call of "Plugin.method" so far. */
    calls: (method: string): Data[] =>
      calls.filter((call) => `${call.pluginId}.${call.methodName}` === method).map(({ options }) => options),
    /** Emits "Plugin.event", or keeps it until the app listens to it. */
    async emit(event: string, data: Data = {}) {
      waiting.push({ event, data })
      await deliver()
    },
  }
}

export type FakePhone = Awaited<ReturnType<typeof createPhone>>
