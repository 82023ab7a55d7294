import { isWeb, parseAddress } from '../openAddress'
import { ownPlugin } from '../platform'

export interface BrowserButton {
  icon: 'back' | 'close' | 'home' | 'group'
  align: 'left' | 'right'
  /** Raised with the page's address when the button is tapped. */
  event: string
  /** Its name for screen readers. */
  label: string
}

export interface BrowserOptions {
  /** Without it, the window shows the page's own title. */
  title?: string
  /** Both buttons show unless told otherwise. A window without any button gets its close button. */
  closeButton?: boolean
  backButton?: boolean
  customButtons?: BrowserButton[]
  browserProgress?: { showProgress: boolean }
  /** The person may put the window aside and come back to it later. */
  canBePutAside?: boolean
}

interface BrowserEvents {
  loadstart: { url: string }
  loadstop: { url: string }
  /** An address that is none of the web's; nothing else is raised for it. */
  customscheme: { url: string }
  message: { data: unknown; origin: string }
  show: { instanceId: string }
  hide: { instanceId: string }
  exit: { instanceId: string }
}

type EventOf<Name extends string> = Name extends keyof BrowserEvents ? BrowserEvents[Name] : { url: string }

export interface BrowserInstance {
  readonly instanceId: string
  /** The events above, and those of the buttons of its own. */
  addEventListener<Name extends string>(name: Name, handler: (event: EventOf<Name>) => void): BrowserInstance
  /** The list holds the script's value; it is empty where the page can't be reached. */
  executeScript(script: { code: string }, callback?: (values: unknown[]) => void): void
  /** Leads the window to another web page. */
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

export interface InAppBrowserPlugin {
  open(
    window: Window & { address: string; options: BrowserOptions },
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
  return url && isWeb(url) ? url.href : undefined
}

/** Opens a web page above the app. An address that can't be opened ends the window at once. */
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
  if (address) InAppBrowser.open({ instanceId, address, options }, raise).catch(exit)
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
