/** What a page in a native window tells the app. */
export type PageNews =
  { news: 'message'; data: unknown } | { news: 'loaded'; url: string; title: string } | { news: 'scheme'; url: string }

interface NativePage {
  /** The plugin's way to the app. Frames inside the page have it too. */
  mobileApp: { postMessage(news: PageNews & { secret: string }): void }
  connectToApp(secret: string): void
  navigation?: Navigation
}

/**
 * Runs in every page and frame of a native window, before their own scripts. It travels as text, so it can't use
 * anything from outside.
 */
export function preparePage() {
  // The plugin lets every page use the camera, the microphone and the location without asking, once the app may.
  const rights: { geolocation?: unknown; mediaDevices?: unknown; webkitGetUserMedia?: unknown } = Navigator.prototype
  delete rights.geolocation
  delete rights.mediaDevices
  delete rights.webkitGetUserMedia

  if (window !== top) return
  const page = window as unknown as NativePage
  const unsent: PageNews[] = []
  let send: (news: PageNews) => void = (news) => unsent.push(news)
  let lastUrl = ''

  /** Also called after navigations within the page. */
  function reportLoad() {
    if (document.readyState !== 'complete' || location.href === lastUrl) return
    lastUrl = location.href
    send({ news: 'loaded', url: lastUrl, title: document.title })
  }

  page.connectToApp = (secret) => {
    send = (news) => page.mobileApp.postMessage({ secret, ...news })
    unsent.splice(0).forEach(send)
    reportLoad()
  }
  addEventListener('load', reportLoad)

  // Pages post to `parent`, which is the page itself here. A frame inside it has another source.
  addEventListener('message', ({ source, data }) => {
    if (source === window) send({ news: 'message', data })
  })

  /** Links such as tel: and those to other apps. The window itself blocks them. */
  function takeScheme(event: Event, url: string) {
    if (event.defaultPrevented || /^(https?|about|blob|data|javascript):/.test(url)) return
    event.preventDefault()
    send({ news: 'scheme', url })
  }
  addEventListener('click', (event) => {
    const link = event.target instanceof Element && event.target.closest<HTMLAnchorElement>('a[href]')
    if (link) takeScheme(event, link.href)
  })
  page.navigation?.addEventListener('navigate', (event) => takeScheme(event, event.destination.url))
}
