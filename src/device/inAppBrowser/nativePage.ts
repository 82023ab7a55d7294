import { registerPlugin, type PluginListenerHandle } from '@capacitor/core'
import { StatusBar } from '@capacitor/status-bar'
import type {
  BackgroundColor,
  InAppBrowserPlugin,
  OpenWebViewOptions,
  ToolBarType,
} from '@capgo/capacitor-inappbrowser'
import { openDialogs } from '@/ui/placeOnTop'
import { backStackChange } from '../dialogs/backStack'
import { element } from '../dialogs/element'
import { parseAddress } from '../openAddress'
import { succeeded } from '../platform'
import type { PageReports, PageView } from './browserWindow'
import type { BrowserOptions } from './inAppBrowser'
import { preparePage, type PageNews, type SealedNews } from './pageScript'

interface WebViewEvents {
  urlChangeEvent: { id: string; url: string }
  browserPageLoaded: { id: string }
  pageLoadError: { id: string }
  messageFromWebview: { id: string } & Partial<SealedNews>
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

interface PageKey {
  bytes: number[]
  key: Promise<CryptoKey>
}

function newKey(): PageKey {
  const bytes = crypto.getRandomValues(new Uint8Array(32))
  return { bytes: [...bytes], key: crypto.subtle.importKey('raw', bytes, 'AES-GCM', false, ['decrypt']) }
}

/** Rejects unless the message was encrypted with this key. */
async function unseal(sealed: number[], { key }: PageKey) {
  const bytes = new Uint8Array(sealed)
  const text = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: bytes.slice(0, 12) }, await key, bytes.slice(12))
  return Object(JSON.parse(new TextDecoder().decode(text))) as Partial<PageNews>
}

/**
 * Shows web pages in a native web view, out of reach of the app's files and storage. It lies above an empty element of
 * the window, and hides while a dialog covers that.
 *
 * The plugin's events prove nothing: they name URLs that aren't shown yet, and any frame can send messages. So there is
 * a key for each origin, which only the window's own page learns, and only while it is from there. Messages encrypted
 * with it also stay secret in the phone's log, where the plugin writes them.
 */
export function openNativePage(options: BrowserOptions, report: PageReports): PageView {
  const place = element('div', { class: 'device-browser-page' })
  const keys = new Map<string, PageKey>()
  const popups = new Set<string>()
  const listeners: Promise<PluginListenerHandle>[] = []
  const closing = new AbortController()
  let opening: Promise<string> | undefined
  let origin = ''
  let loadedUrl = ''
  let isShown = true
  let reported = Promise.resolve()

  /** Calls the plugin with the native view's id. Without one, it would act on any view. */
  const act = (work: (id: string) => Promise<unknown>) => void opening?.then(work).catch(() => {})

  function connect() {
    const key = keys.get(origin) ?? newKey()
    keys.set(origin, key)
    // nothing that a page could replace may run before the comparison
    const code = `if (location.origin === ${JSON.stringify(origin)}) connectToApp(${JSON.stringify(key.bytes)})`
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

  function onNews(sender: string, event: Partial<PageNews>) {
    if (closing.signal.aborted) return
    if (event.news === 'message') report.message(event.data, sender)
    else if (event.news === 'scheme') report.scheme(String(event.url))
    else if (event.news === 'loaded' && parseAddress(String(event.url))?.origin === sender) {
      loadedUrl = String(event.url)
      report.loaded(loadedUrl, String(event.title))
    }
  }

  /** Reports what a page of a known origin sends, in that order, and drops the rest. */
  function onMessage({ sealed }: Partial<SealedNews>) {
    if (!Array.isArray(sealed)) return
    const readings = [...keys].map(async ([origin, key]) => ({ sender: origin, news: await unseal(sealed, key) }))
    const reading = Promise.any(readings).catch(() => undefined)
    reported = reported.then(async () => {
      const message = await reading
      if (message) onNews(message.sender, message.news)
    })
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
    on('messageFromWebview', onMessage)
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
    const isTop = [...openDialogs].at(-1) === place.parentElement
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
    load(url, { replace } = {}) {
      if (!opening) {
        opening = open()
        opening.catch(report.closed)
      }
      report.started(url)
      const code = `location.replace(${JSON.stringify(url)})`
      act((id) => (replace ? WebViews.executeScript({ id, code }) : WebViews.setUrl({ id, url })))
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
      // A view that is still opening adds its listeners later.
      void succeeded(Promise.resolve(opening)).then(() => {
        for (const listener of listeners) void listener.then(({ remove }) => remove())
      })
      opening = undefined
    },
  }
}
