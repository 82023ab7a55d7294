// @vitest-environment-options { "settings": { "enableIframePageLoading": true } }
import { expect, it, vi } from 'vitest'
import { openInAppBrowser } from './inAppBrowser'
import { openWindow } from './browserWindow' // loaded on demand otherwise, which can outlast `waitFor` on a busy machine
import { onBackKey } from '../lifeCycle'

/**
 * The mock factory below is hoisted above the imports, so the object it reads has to be hoisted
 * with it.
 */
const phone = vi.hoisted(() => ({ isNative: false }))
vi.mock('../platform', async (load) => ({
  ...(await load<object>()),
  // A getter, so that a test can change `phone.isNative` after the modules have loaded; a copied
  // value would stay false.
  get isNative() {
    return phone.isNative
  },
}))

/**
 * Only raises the event; the history itself doesn't move.
 */
const pressBack = () => window.dispatchEvent(new PopStateEvent('popstate'))
const frame = () => document.querySelector<HTMLIFrameElement>('dialog[open] iframe')

// don't load the page
vi.spyOn(HTMLIFrameElement.prototype, 'src', 'set').mockReturnValue()

/**
 * The window opens asynchronously, so this waits for its frame. The exit listener is attached
 * before that, to miss nothing.
 */
async function open() {
  const browser = openInAppBrowser('https://shop.example.com/')
  const exit = vi.fn()
  browser.addEventListener('exit', exit)
  await vi.waitFor(() => expect(frame()).not.toBeNull())
  return { browser, exit }
}

it('ends once, however it is closed', async () => {
  const appHandler = vi.fn()
  onBackKey(appHandler)
  const { browser, exit } = await open()
  pressBack()
  browser.close()
  browser.close()
  // `close` acts in a promise callback. A timer runs after those, so both calls have had their
  // effect before the count.
  await new Promise((resolve) => setTimeout(resolve))
  expect(exit).toHaveBeenCalledOnce()
  expect(frame()).toBeNull()
  expect(appHandler).not.toHaveBeenCalled()
})

// Without a title the host stands alone. A blank title stays blank for the app's own page but
// gives way to a foreign host. With a real title the host follows it, and `textContent` joins the
// two without a space.
it.each([
  [undefined, 'ours.example', 'evil.example'],
  [' ', ' ', 'evil.example'],
  ['客服', '客服', '客服evil.example'],
])('names the host of a page that could pass for the app, also below a title: %o', (title, own, foreign) => {
  const isForeign = (url: string) => !url.startsWith('https://ours.example')
  const window = openWindow('https://ours.example/', { title, isForeign }, () => {})
  const heading = () => document.querySelector('dialog[open] h2')?.textContent
  // Makes the page unreadable, as a cross-origin one is, so its address has to come from the last
  // URL loaded.
  Object.defineProperty(frame(), 'contentWindow', { value: null })
  frame()?.dispatchEvent(new Event('load'))
  expect(heading()).toBe(own)
  window.load('https://evil.example/login')
  // No load event is raised for this page: the host has to show as soon as loading starts.
  expect(heading()).toBe(foreign)
  window.exit()
})

it('hears its own page only', async () => {
  const { browser } = await open()
  const heard = vi.fn()
  browser.addEventListener('message', heard)
  // A port is a valid message source that differs from the test's own window.
  const own = new MessageChannel().port1
  Object.defineProperty(frame(), 'contentWindow', { value: own })
  const post = (source: MessageEventSource | null, data: string) =>
    window.dispatchEvent(new MessageEvent('message', { source, data, origin: 'https://shop.example.com' }))
  post(window, 'foreign')
  post(null, 'nobody')
  post(own, 'own')
  expect(heard.mock.calls).toEqual([[{ data: 'own', origin: 'https://shop.example.com' }]])
  browser.close()
})

it.each([
  'javascript:alert(1)',
  'data:text/html,a',
  'file:///a',
  'redezedavared://bill',
  `${location.origin}/_capacitor_file_/a.html`,
])('does not open %s', async (address) => {
  // The listener below is still in time, because a refusal is raised from a promise callback.
  phone.isNative = true
  const exit = vi.fn()
  openInAppBrowser(address).addEventListener('exit', exit)
  await vi.waitFor(() => expect(exit).toHaveBeenCalledOnce())
  expect(frame()).toBeNull()
})

it('leaves an unencrypted page to the system browser, as phones show none inside an app', async () => {
  const openOutside = vi.spyOn(window, 'open').mockReturnValue(null)
  // An http: address goes outside only if the app itself isn't on http:, so the test poses as an
  // https: app.
  vi.spyOn(location, 'protocol', 'get').mockReturnValue('https:')
  const exit = vi.fn()
  openInAppBrowser('http://www.example.gov.tw/news').addEventListener('exit', exit)
  await vi.waitFor(() => expect(exit).toHaveBeenCalledOnce())
  expect(openOutside).toHaveBeenCalledWith('http://www.example.gov.tw/news', '_blank', 'noopener')
})
