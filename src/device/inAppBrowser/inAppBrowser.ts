import { isLocalFile, isWeb, openInSystem, parseAddress } from '../openAddress'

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
  /** Pages that can't be trusted to name themselves: their host name shows, below the window's title if it has one. */
  isForeign?: (url: string) => boolean
  /** Both buttons show by default. A window without any other button always gets the close button. */
  closeButton?: boolean
  backButton?: boolean
  customButtons?: BrowserButton[]
  browserProgress?: { showProgress: boolean }
  /** The user can minimise the window and return to it later. */
  canBePutAside?: boolean
  /** Swiping back and forward between pages, on phones. On unless false. */
  allowsBackForwardNavigationGestures?: boolean
}

interface BrowserEvents {
  loadstart: { url: string }
  loadstop: { url: string }
  /** A non-http(s) URL. No other event is emitted for it. */
  customscheme: { url: string }
  /** Posted by the window's page, not by a frame inside it. */
  message: { data: unknown; origin: string }
  show: { instanceId: string }
  hide: { instanceId: string }
  exit: { instanceId: string }
}

type EventOf<Name extends string> = Name extends keyof BrowserEvents ? BrowserEvents[Name] : { url: string }

export interface BrowserInstance {
  readonly instanceId: string
  /** The page that it was opened with. */
  readonly start: string
  /** Listens to the events above, or to the event of a custom button. */
  addEventListener<Name extends string>(name: Name, handler: (event: EventOf<Name>) => void): BrowserInstance
  /** Runs in whichever page the window shows by then, so `code` has to check the page's origin first. */
  executeScript(script: { code: string }): void
  /** Navigates the window to another URL. With `replace`, Back doesn't return to the current page. */
  load(address: string, options?: { replace?: boolean }): void
  close(): void
  /** Minimises the window if it can be put aside, or else closes it. */
  makeRoom(): void
  hide(): void
  show(): void
}

let opened = 0

function webAddress(address: string) {
  const url = parseAddress(address, document.baseURI)
  return url && isWeb(url) && !isLocalFile(url) ? url.href : undefined
}

/** Phones and browsers refuse to show unencrypted pages inside an app that isn't one itself. */
const needsOwnBrowser = (address: string) => address.startsWith('http:') && location.protocol !== 'http:'

/** Opens a web page above the app. If the URL can't be opened there, the window closes immediately. */
export function openInAppBrowser(start: string, options: BrowserOptions = {}): BrowserInstance {
  const instanceId = `browser-${++opened}`
  const events = new EventTarget()
  let open = true

  function raise(name: string, detail: object = { instanceId }) {
    if (!open) return
    if (name === 'exit') open = false
    events.dispatchEvent(new CustomEvent(name, { detail }))
  }

  async function openWindow() {
    const address = webAddress(start)
    if (!address) throw new Error('Not a web page')
    if (needsOwnBrowser(address)) {
      openInSystem(address)
      throw new Error('The page opens outside the app')
    }
    return (await import('./browserWindow')).openWindow(address, options, raise)
  }
  const opening = openWindow()
  opening.catch(() => raise('exit'))
  type BrowserWindow = Awaited<typeof opening>
  const act = (work: (window: BrowserWindow) => unknown) =>
    void opening.then(
      (window) => open && work(window),
      () => {},
    )

  const instance: BrowserInstance = {
    instanceId,
    start,
    addEventListener<Name extends string>(name: Name, handler: (event: EventOf<Name>) => void) {
      events.addEventListener(name, (event) => handler((event as CustomEvent<EventOf<Name>>).detail))
      return instance
    },
    executeScript: ({ code }) => act((window) => window.execute(code)),
    load(next, options) {
      const address = webAddress(next)
      if (address) act((window) => window.load(address, options))
    },
    close: () => act((window) => window.exit()),
    makeRoom: () => act((window) => window.makeRoom()),
    hide: () => act((window) => window.hide()),
    show: () => act((window) => window.show()),
  }
  return instance
}
