import { isLocalFile, isWeb, parseAddress } from '../openAddress'
import { ownPlugin } from '../platform'

export interface BrowserButton {
  icon: 'back' | 'close' | 'home' | 'group'
  align: 'left' | 'right'
  /** Name of the event that a tap emits, with the page's URL. */
  event: string
  /** The accessible name. */
  label: string
}

export interface BrowserOptions {
  /** Defaults to the page's own title. */
  title?: string
  /** Both buttons show by default. A window without any other button always gets the close button. */
  closeButton?: boolean
  backButton?: boolean
  customButtons?: BrowserButton[]
  browserProgress?: { showProgress: boolean }
  /** The user can minimise the window and return to it later. */
  canBePutAside?: boolean
  /** Swiping back and forward between pages, in the native window. On unless false. */
  allowsBackForwardNavigationGestures?: boolean
}

interface BrowserEvents {
  loadstart: { url: string }
  loadstop: { url: string }
  /** A non-http(s) URL. No other event is emitted for it. */
  customscheme: { url: string }
  message: { data: unknown; origin: string }
  show: { instanceId: string }
  hide: { instanceId: string }
  exit: { instanceId: string }
}

type EventOf<Name extends string> = Name extends keyof BrowserEvents ? BrowserEvents[Name] : { url: string }

export interface BrowserInstance {
  readonly instanceId: string
  /** Listens to the events above, or to the event of a custom button. */
  addEventListener<Name extends string>(name: Name, handler: (event: EventOf<Name>) => void): BrowserInstance
  /** The callback gets an array with the script's result, or an empty array if the page can't be scripted. */
  executeScript(script: { code: string }, callback?: (values: unknown[]) => void): void
  /** Navigates the window to another URL. */
  load(address: string): void
  close(): void
  hide(): void
  show(): void
  showNotification(notice: { title: string; message: string }, onTap: () => void): void
}

export interface WindowEvent {
  name: string
  detail: object
}

interface Window {
  instanceId: string
}

/** Hides the content of native browser windows in the app switcher. */
const privacyScreen = { backgroundColor: '#FFFFFF' }

export interface InAppBrowserPlugin {
  open(
    window: Window & { address: string; options: BrowserOptions; privacyScreen: typeof privacyScreen },
    onEvent: (event: WindowEvent) => void,
  ): Promise<unknown>
  load(window: Window & { address: string }): Promise<void>
  close(window: Window): Promise<void>
  hide(window: Window): Promise<void>
  show(window: Window): Promise<void>
  executeScript(script: Window & { code: string }): Promise<{ values: unknown[] }>
  showNotification(notice: Window & { title: string; message: string }): Promise<{ tapped: boolean }>
}

const InAppBrowser = ownPlugin<InAppBrowserPlugin>(
  'InAppBrowser',
  async () => (await import('./inAppBrowser.web')).inAppBrowserWeb,
)

let opened = 0

function webAddress(address: string) {
  const url = parseAddress(address, document.baseURI)
  return url && isWeb(url) && !isLocalFile(url) ? url.href : undefined
}

/** Opens a web page above the app. If the URL can't be opened, the window closes immediately. */
export function openInAppBrowser(start: string, options: BrowserOptions = {}): BrowserInstance {
  const instanceId = `browser-${++opened}`
  const events = new EventTarget()
  let open = true

  function raise({ name, detail }: WindowEvent) {
    if (!open) return
    if (name === 'exit') open = false
    events.dispatchEvent(new CustomEvent(name, { detail }))
  }
  const exit = () => raise({ name: 'exit', detail: { instanceId } })

  const address = webAddress(start)
  if (address) InAppBrowser.open({ instanceId, address, options, privacyScreen }, raise).catch(exit)
  else setTimeout(exit)

  const instance: BrowserInstance = {
    instanceId,
    addEventListener<Name extends string>(name: Name, handler: (event: EventOf<Name>) => void) {
      events.addEventListener(name, (event) => handler((event as CustomEvent<EventOf<Name>>).detail))
      return instance
    },
    executeScript({ code }, callback = () => {}) {
      InAppBrowser.executeScript({ instanceId, code }).then(
        ({ values }) => callback(values),
        () => callback([]),
      )
    },
    load(next) {
      const address = webAddress(next)
      if (open && address) void InAppBrowser.load({ instanceId, address })
    },
    close: () => void (open && InAppBrowser.close({ instanceId }).catch(exit)),
    hide: () => void (open && InAppBrowser.hide({ instanceId })),
    show: () => void (open && InAppBrowser.show({ instanceId })),
    showNotification({ title, message }, onTap) {
      void InAppBrowser.showNotification({ instanceId, title, message }).then(({ tapped }) => tapped && onTap())
    },
  }
  return instance
}
