import { App } from '@capacitor/app'
import type { PluginListenerHandle } from '@capacitor/core'
import { afterNextPaint } from '@/ui/afterNextPaint'
import { isScreenClosing } from '@/ui/modals/modalStack'
import { topBackHandler } from './dialogs/backStack'
import { isNative, platform } from './platform'

const ender = (listening: Promise<PluginListenerHandle>) => () => void listening.then((listener) => listener.remove())

/** In a browser, the first listener loads a script, which mustn't hold up a page that is being drawn. */
export const onResume = (handler: () => void) => ender(afterNextPaint().then(() => App.addListener('resume', handler)))

export const onPause = (handler: () => void) => ender(App.addListener('pause', handler))

const hashLinks: string[] = []

/**
 * In a browser, deep links are passed in the hash: /#redezedavared://bill. Moves such a link from the history entry to
 * the queue, so that Back can't return to it, and tells whether there was one.
 */
function takeHashLink() {
  const link = location.hash.slice(1)
  if (!link.includes('://')) return false
  history.replaceState(history.state, '', location.pathname + location.search)
  hashLinks.push(link)
  return true
}

/** Listens for deep links, including the one that launched the app. */
export function onOpenUrl(handler: (address: string) => void) {
  if (!isNative) {
    const deliver = () => {
      takeHashLink()
      for (const link of hashLinks.splice(0)) handler(link)
    }
    deliver()
    window.addEventListener('hashchange', deliver)
    return
  }
  void App.addListener('appUrlOpen', ({ url }) => handler(url))
  // iOS emits the event for the launch URL too
  if (platform === 'android') void App.getLaunchUrl().then((launch) => launch?.url && handler(launch.url))
}

const backKeyHandlers = new Set<() => void>()
let listening = false

function raiseBackKey() {
  if (isScreenClosing()) return // a second press is meant for that screen, not for what appears below it
  const handler = topBackHandler()
  if (handler) handler.onBack()
  else for (const handler of [...backKeyHandlers]) handler()
}

interface BackEntry {
  /** Number of the app's history entries below this one. */
  depth: number
}

const backDepth = () => (history.state as { backEntry?: BackEntry } | null)?.backEntry?.depth ?? 0

/** One for each press of Back that the browser may carry out before the app hears of the first. */
const spareEntries = 3
const lacksBackEntries = () => backDepth() < spareEntries

/** Pushes extra history entries, so that the browser's Back button pops them instead of leaving the app. */
function addBackEntries() {
  do history.pushState({ backEntry: { depth: backDepth() + 1 } satisfies BackEntry }, '')
  while (lacksBackEntries())
}

function listen() {
  listening = true
  if (isNative) {
    void App.addListener('backButton', raiseBackKey)
    return
  }
  takeHashLink()
  if (lacksBackEntries()) addBackEntries()
  window.addEventListener('popstate', () => {
    // A new hash raises popstate too.
    if (takeHashLink()) return
    addBackEntries()
    raiseBackKey()
  })
  // the page was restored from the back/forward cache
  window.addEventListener('pageshow', () => lacksBackEntries() && addBackEntries())
}

/** Listens for the hardware back key or the browser's Back button. Not called while a dialog or web page is open. */
export function onBackKey(handler: () => void): () => void {
  if (!listening) listen()
  backKeyHandlers.add(handler)
  return () => backKeyHandlers.delete(handler)
}

/** Simulates a press of the back key. */
export const pressBackKey = () => (isNative ? raiseBackKey() : history.back())

/** Minimises the app. In a browser, goes back to the previous site, if there is one. */
export function moveToBackground() {
  if (isNative) void App.minimizeApp().catch(() => {})
  else history.go(-1 - backDepth())
}

/** Exits the app. iOS doesn't allow that, and browsers go back to the previous site instead. */
export function exitApp() {
  if (isNative) void App.exitApp().catch(() => {})
  else moveToBackground()
}
