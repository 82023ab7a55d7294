import { element } from '../dialogs/element'
import type { PageReports, PageView } from './browserWindow'
import type { BrowserOptions } from './inAppBrowser'

/** The iframe sandbox for cross-origin pages: everything but navigating the app's own window. */
const rights =
  'allow-scripts allow-same-origin allow-forms allow-popups allow-popups-to-escape-sandbox allow-modals allow-downloads'

/** The frame's window, if it is same-origin. */
function reachablePage(frame: HTMLIFrameElement): (Window & { eval?(code: string): unknown }) | undefined {
  try {
    return frame.contentWindow?.document ? frame.contentWindow : undefined
  } catch {
    return undefined
  }
}

/** Shows web pages in a frame, for browsers. */
export function openFramePage(_: BrowserOptions, report: PageReports): PageView {
  const frame = element('iframe', {})
  let address = ''
  /** The last URL that we loaded; a cross-origin page's own location can't be read. */
  let destination = ''

  /** Reports navigations before they happen, where the Navigation API is available. */
  function follow({ location, document, navigation }: Omit<Window, 'navigation'> & { navigation?: Navigation }) {
    navigation?.addEventListener('navigate', (event) => {
      const { url, sameDocument } = event.destination
      if (!/^(https?|about|blob|data):/.test(url)) {
        event.preventDefault()
        report.scheme(url)
      } else if (!sameDocument && event.downloadRequest === null) report.started(url)
    })
    navigation?.addEventListener('currententrychange', () => {
      if (location.href !== address) report.loaded((address = location.href), document.title)
    })
  }

  function onLoad() {
    const page = reachablePage(frame)
    address = page?.location.href ?? destination
    destination = ''
    report.loaded(address, page?.document.title)
    if (page) follow(page)
  }

  function onMessage({ source, data, origin }: MessageEvent<unknown>) {
    if (source && source === frame.contentWindow) report.message(data, origin)
  }
  window.addEventListener('message', onMessage)

  return {
    element: frame,
    load(url, { replace } = {}) {
      frame.addEventListener('load', onLoad) // only now, because the empty frame raises the event too
      destination = url
      if (new URL(url).origin !== location.origin) frame.setAttribute('sandbox', rights)
      if (replace) frame.contentWindow?.location.replace(url)
      else frame.src = url
      report.started(url)
    },
    // a browser has already gone back inside the frame by the time the back event fires
    goBack: report.leave,
    execute: (code) => reachablePage(frame)?.eval?.(code),
    close: () => window.removeEventListener('message', onMessage),
  }
}
