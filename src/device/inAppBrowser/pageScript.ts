/** What a page in a native window tells the app. */
export type PageNews =
  { news: 'message'; data: unknown } | { news: 'loaded'; url: string; title: string } | { news: 'scheme'; url: string }

/** AES-GCM: 12 bytes of initialisation vector, then the encrypted JSON. */
export interface SealedNews {
  sealed: number[]
}

interface NativePage {
  /** The plugin's way to the app. Frames inside the page have it too, and the phone's log shows what it carries. */
  mobileApp: { postMessage(news: SealedNews): void }
  connectToApp(key: number[]): void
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
  let connect!: (key: Promise<CryptoKey>) => void
  const connected = new Promise<CryptoKey>((resolve) => (connect = resolve))
  let sent = Promise.resolve()
  let lastUrl = ''

  /** Waits for the key, and keeps the order. */
  function send(news: PageNews) {
    const text = new TextEncoder().encode(JSON.stringify(news))
    sent = sent.then(async () => {
      const key = await connected // never comes on the blank page, which has no crypto.subtle
      const iv = crypto.getRandomValues(new Uint8Array(12))
      const encrypted = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, text)
      page.mobileApp.postMessage({ sealed: [...iv, ...new Uint8Array(encrypted)] })
    })
  }

  /** Also called after navigations within the page. */
  function reportLoad() {
    if (document.readyState !== 'complete' || location.href === lastUrl) return
    lastUrl = location.href
    send({ news: 'loaded', url: lastUrl, title: document.title })
  }

  page.connectToApp = (key) => {
    connect(crypto.subtle.importKey('raw', new Uint8Array(key), 'AES-GCM', false, ['encrypt']))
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
