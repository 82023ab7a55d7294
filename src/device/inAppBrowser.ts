import { isWeb, parseAddress } from './openAddress'
import { ownPlugin } from './platform'

interface ButtonPicture {
  wwwImage: string
  wwwImagePressed?: string
  /** Pixels of the picture for each pixel of the screen's layout. */
  wwwImageDensity?: number
  align?: 'left' | 'right'
}

/** What is left out is not shown, but a window without any button gets its close button. */
export interface BrowserOptions {
  statusbar?: { color: string }
  toolbar?: { height: number; color: string }
  title?: { color?: string; size?: number; staticText?: string; showPageTitle?: boolean }
  closeButton?: ButtonPicture
  backButton?: ButtonPicture & { showFirstTime?: boolean }
  backButtonCanClose?: boolean
  browserProgress?: { showProgress: boolean; progressBgColor?: string; progressColor?: string }
  allowsBackForwardNavigationGestures?: boolean
  /** `event` is raised with the page's address when the button is tapped; `label` is its name for screen readers. */
  customButtons?: (ButtonPicture & { event: string; label: string })[]
  gestureControls?: { enableHideWithGesture: boolean }
  privacyScreen?: { backgroundColor: string; wwwImage: string }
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

interface BrowserNotice {
  title: string
  message: string
  rawData: string
}

export interface BrowserInstance {
  readonly instanceId: string
  /** The events above, and those of the custom buttons. */
  addEventListener<Name extends string>(name: Name, handler: (event: EventOf<Name>) => void): BrowserInstance
  /** The list holds the script's value; it is empty where the page can't be reached. */
  executeScript(script: { code: string }, callback?: (values: unknown[]) => void): void
  close(): void
  hide(): void
  show(): void
  showNotification(notice: BrowserNotice, onTap: (notice: BrowserNotice) => void): void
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
  close(window: Window): Promise<void>
  hide(window: Window): Promise<void>
  show(window: Window): Promise<void>
  executeScript(script: Window & { code: string }): Promise<{ values: unknown[] }>
  showNotification(notice: Window & { title: string; message: string }): Promise<{ tapped: boolean }>
}

const InAppBrowser = ownPlugin<InAppBrowserPlugin>(
  'InAppBrowser',
  async () => (await import('./browserFrames')).browserFrames,
)

let opened = 0

/** Opens a web page above the app. An address that can't be opened ends the window at once. */
export function openInAppBrowser(address: string, options: BrowserOptions = {}): BrowserInstance {
  const instanceId = `browser-${++opened}`
  const events = new EventTarget()
  let open = true

  function raise({ name, detail }: WindowEvent) {
    if (!open) return
    if (name === 'exit') open = false
    events.dispatchEvent(new CustomEvent(name, { detail }))
  }
  const exit = () => raise({ name: 'exit', detail: { instanceId } })

  const url = parseAddress(address, document.baseURI)
  if (url && isWeb(url)) InAppBrowser.open({ instanceId, address: url.href, options }, raise).catch(exit)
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
    close: () => void (open && InAppBrowser.close({ instanceId }).catch(exit)),
    hide: () => void (open && InAppBrowser.hide({ instanceId })),
    show: () => void (open && InAppBrowser.show({ instanceId })),
    showNotification(notice, onTap) {
      const { title, message } = notice
      void InAppBrowser.showNotification({ instanceId, title, message }).then(({ tapped }) => tapped && onTap(notice))
    },
  }
  return instance
}
