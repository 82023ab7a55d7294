import { App } from '@capacitor/app'
import type { PluginListenerHandle } from '@capacitor/core'
import { topBackHandler } from './dialogs/backStack'
import { isNative, platform } from './platform'

const ender = (listening: Promise<PluginListenerHandle>) => () => void listening.then((listener) => listener.remove())

export const onResume = (handler: () => void) => ender(App.addListener('resume', handler))

export const onPause = (handler: () => void) => ender(App.addListener('pause', handler))

/** In a browser, links of the app's scheme come behind the app's own address: /#redezedavared://bill */
function readHash(handler: (address: string) => void) {
  const link = location.hash.slice(1)
  if (!link.includes('://')) return
  history.replaceState(history.state, '', location.pathname + location.search)
  handler(link)
}

/** Addresses opened through the app's own scheme, the one that started the app included. */
export function onOpenUrl(handler: (address: string) => void) {
  if (!isNative) {
    readHash(handler)
    window.addEventListener('hashchange', () => readHash(handler))
    return
  }
  void App.addListener('appUrlOpen', ({ url }) => handler(url))
  // iOS raises the event for the first address too
  if (platform === 'android') void App.getLaunchUrl().then((launch) => launch?.url && handler(launch.url))
}

const backKeyHandlers = new Set<() => void>()
let listening = false

function raiseBackKey() {
  const handler = topBackHandler()
  if (handler) handler.onBack()
  else for (const handler of [...backKeyHandlers]) handler()
}

interface BackEntry {
  /** How many history entries lie before the app's own page. */
  entriesBefore: number
}

const readBackEntry = () => (history.state as { backEntry?: BackEntry } | null)?.backEntry

/** One history entry above the app's page: Back in a browser pops it instead of leaving. */
function addBackEntry() {
  const known = readBackEntry()
  history.pushState(null, '')
  const backEntry: BackEntry = known ?? { entriesBefore: history.length - 2 }
  history.replaceState({ backEntry }, '')
}

function listen() {
  listening = true
  if (isNative) {
    void App.addListener('backButton', raiseBackKey)
    return
  }
  if (!readBackEntry()) addBackEntry()
  window.addEventListener('popstate', () => {
    addBackEntry()
    raiseBackKey()
  })
  // back from elsewhere to a page that the browser kept
  window.addEventListener('pageshow', () => readBackEntry() ?? addBackEntry())
}

/** The phone's back key, or a browser's Back. Every handler hears it, unless a dialog or the in-app browser is open. */
export function onBackKey(handler: () => void): () => void {
  if (!listening) listen()
  backKeyHandlers.add(handler)
  return () => backKeyHandlers.delete(handler)
}

/** Does what a press of the back key does. */
export const pressBackKey = () => (isNative ? raiseBackKey() : history.back())

/** Leaves the app running behind what was open before it; a browser tab that showed nothing before stays. */
export function moveToBackground() {
  if (isNative) void App.minimizeApp().catch(() => {})
  else {
    const entriesBefore = readBackEntry()?.entriesBefore ?? 0
    if (entriesBefore > 0) history.go(entriesBefore - history.length)
  }
}

/** Phones of one maker forbid apps to end themselves, browsers do too: there the app steps back. */
export function exitApp() {
  if (isNative) void App.exitApp().catch(() => {})
  else moveToBackground()
}
