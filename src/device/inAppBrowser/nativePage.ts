import { registerPlugin, type PluginListenerHandle } from '@capacitor/core'
import { StatusBar } from '@capacitor/status-bar'
import type {
  BackgroundColor,
  InAppBrowserPlugin,
  OpenWebViewOptions,
  ToolBarType,
} from '@capgo/capacitor-inappbrowser'
import { backStackChange } from '../dialogs/backStack'
import { element } from '../dialogs/element'
import { parseAddress } from '../openAddress'
import { succeeded } from '../platform'
import type { PageReports, PageView } from './browserWindow'
import type { BrowserOptions } from './inAppBrowser'
import { preparePage, type PageNews } from './pageScript'

/** From any page or frame, so nothing about it is certain. */
type PageMessage = { secret?: unknown } & Partial<PageNews>

interface WebViewEvents {
  urlChangeEvent: { id: string; url: string }
  browserPageLoaded: { id: string }
  pageLoadError: { id: string }
  messageFromWebview: { id: string } & PageMessage
  popupWindowOpened: { id: string; parentId?: string }
  closeEvent: { id: string }
}

interface WebViewOptions extends Omit<OpenWebViewOptions, 'toolbarType' | 'backgroundColor'> {
  toolbarType: `${ToolBarType}`
  backgroundColor: `${BackgroundColor}`
}

type WebViewPlugin = Omit<InAppBrowserPlugin, 'openWebView' | 'addListener'> & {
  openWebView(options: WebViewOptions): Promise<{ id: string }>
  addListener<Name extends keyof WebViewEvents>(
    name: Name,
    handler: (event: WebViewEvents[Name]) => void,
  ): Promise<PluginListenerHandle>
}

const WebViews = registerPlugin<WebViewPlugin>('CapgoInAppBrowser')

/** Every native page starts here, so that `preparePage` is in place before the first web page loads. */
const blank = 'about:blank'

const newSecret = () => crypto.getRandomValues(new Uint32Array(4)).join('-')

/**
 * Shows web pages in a native web view, out of reach of the app's files and storage. It lies above an empty element of
 * the window, and hides while a dialog covers that.
 *
 * The plugin's events prove nothing: they name URLs that aren't shown yet, and any frame can send messages. So there is
 * a secret for each origin, which only the window's own page learns, and only while it is from there.
 */
export function openNativePage(options: BrowserOptions, report: PageReports): PageView {
  const place = element('div', { class: 'device-browser-page' })
  const secrets = new Map<string, string>()
  const popups = new Set<string>()
  const listeners: Promise<PluginListenerHandle>[] = []
  const closing = new AbortController()
  let opening: Promise<string> | undefined
  let origin = ''
  let loadedUrl = ''
  let isShown = true

  /** Calls the plugin with the native view's id. Without one, it would act on any view. */
  const act = (work: (id: string) => Promise<unknown>) => void opening?.then(work).catch(() => {})

  function connect() {
    const secret = secrets.get(origin) ?? newSecret()
    secrets.set(origin, secret)
    // nothing that a page could replace may run before the comparison
    const code = `if (location.origin === ${JSON.stringify(origin)}) connectToApp(${JSON.stringify(secret)})`
    act((id) => WebViews.executeScript({ id, code }))
  }

  function onUrl(url: string) {
    if (url === blank) {
      if (!loadedUrl) return
      act((id) => WebViews.executeScript({ id, code: 'history.forward()' })) // in case the window stays open
      report.leave()
      return
    }
    origin = parseAddress(url)?.origin ?? ''
    if (url !== loadedUrl) report.started(url)
    connect()
  }

  function onNews(event: PageMessage) {
    const sender = [...secrets.keys()].find((origin) => secrets.get(origin) === event.secret)
    if (!sender) return
    if (event.news === 'message') report.message(event.data, sender)
    else if (event.news === 'scheme') report.scheme(String(event.url))
    else if (event.news === 'loaded' && parseAddress(String(event.url))?.origin === sender) {
      loadedUrl = String(event.url)
      report.loaded(loadedUrl, String(event.title))
    }
  }

  /** Native views are placed from the screen's top, where older Android web views leave room for the status bar. */
  async function measure() {
    const { paddingTop } = getComputedStyle(place.parentElement ?? place)
    const top = parseFloat(paddingTop) > 0 ? 0 : (await StatusBar.getInfo()).height
    return { y: Math.round(top + place.offsetTop), height: Math.round(place.offsetHeight) }
  }

  async function open() {
    const { id } = await WebViews.openWebView({
      ...(await measure()),
      url: blank,
      toolbarType: 'blank',
      backgroundColor: 'white',
      enabledSafeTopMargin: false,
      enabledSafeBottomMargin: true,
      // Otherwise a page could start any activity of the phone's apps with an intent: URL.
      preventDeeplink: true,
      // Going back to the blank page closes the window.
      activeNativeNavigationForWebview: options.allowsBackForwardNavigationGestures !== false,
      disableGoBackOnNativeApplication: true,
      isPresentAfterPageLoad: true,
      preShowScript: `(${preparePage.toString()})()`,
      preShowScriptInjectionTime: 'documentStart',
    })
    const on = <Name extends keyof WebViewEvents>(name: Name, handler: (event: WebViewEvents[Name]) => void) =>
      void listeners.push(WebViews.addListener(name, (event) => event.id === id && handler(event)))
    on('urlChangeEvent', ({ url }) => onUrl(url))
    on('messageFromWebview', onNews)
    on('pageLoadError', () => report.loaded())
    on('browserPageLoaded', () => {
      connect()
      if (!isShown) void WebViews.hide({ id }) // the plugin shows the view after its first page
    })
    listeners.push(
      WebViews.addListener('popupWindowOpened', (popup) => popup.parentId === id && popups.add(popup.id)),
      WebViews.addListener('closeEvent', (closed) => {
        popups.delete(closed.id)
        if (closed.id === id) {
          opening = undefined
          report.closed()
        }
      }),
    )
    await succeeded(WebViews.show({ id })) // iPhones would show it later
    return id
  }

  function closePopups() {
    for (const id of popups) void WebViews.close({ id })
    popups.clear()
  }

  /** Shows the native view only while the window is the topmost dialog. */
  function update() {
    const isTop = [...document.querySelectorAll('dialog[open]')].at(-1) === place.parentElement
    if (isTop === isShown) return
    isShown = isTop
    closePopups()
    act((id) => (isTop ? WebViews.show({ id }) : WebViews.hide({ id })))
  }
  document.addEventListener(backStackChange, () => setTimeout(update), { signal: closing.signal })

  const resizing = new ResizeObserver(() => {
    if (place.offsetHeight) act(async (id) => WebViews.updateDimensions({ id, ...(await measure()) }))
  })
  resizing.observe(place)

  return {
    element: place,
    load(url) {
      if (!opening) {
        opening = open()
        opening.catch(report.closed)
      }
      report.started(url)
      act((id) => WebViews.setUrl({ id, url }))
    },
    goBack() {
      if (popups.size) closePopups()
      else
        act(async (id) => {
          const { canGoBack } = await WebViews.goBack({ id })
          if (!canGoBack) report.leave()
        })
    },
    execute: (code) => act((id) => WebViews.executeScript({ id, code })),
    close() {
      closing.abort()
      resizing.disconnect()
      closePopups()
      act((id) => WebViews.close({ id }))
      opening = undefined
      for (const listener of listeners) void listener.then(({ remove }) => remove())
    },
  }
}
