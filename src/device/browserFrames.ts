/*
 * Shows a web page in an iframe inside a modal dialog and reports what happens there to the caller
 * as named events. Opening builds the header, frame and dialog at once but starts loading in a
 * timer; load events, navigation events and messages then become loadstart, loadstop, customscheme
 * and message. What can be told depends on the page's origin, as the address and title of a
 * foreign page can't be read. Open frames are kept by instance id until their exit event, hidden
 * ones included.
 */
import './browserFrames.css'
import { t } from '@/i18n/messages'
import { element } from './element'
import type { BrowserOptions, InAppBrowserPlugin, WindowEvent } from './inAppBrowser'
import { pressBackKey } from './lifeCycle'
import { openModal } from './modal'
import { showNotice } from './notice'
import { isNative, type ScriptPart } from './platform'

/** Foreign pages may do what a page does, but not lead the app itself away. */
const rights =
  'allow-scripts allow-same-origin allow-forms allow-popups allow-popups-to-escape-sandbox allow-modals allow-downloads'

const back = 'M5 12h14M5 12l6 6M5 12l6-6'
const cross = 'M18 6L6 18M6 6l12 12'

function iconButton(label: string, path: string, onTap: () => void) {
  const button = element('button', { type: 'button', 'aria-label': label }, [], onTap)
  button.innerHTML = `<svg viewBox="0 0 24 24" aria-hidden="true"><path d="${path}" /></svg>`
  return button
}

/** The page in the frame, as long as it is one of the app's own origin. */
function reachablePage(frame: HTMLIFrameElement) {
  try {
    // Reading the document of a foreign page gives null or throws, and both end as undefined.
    return frame.contentWindow?.document ? frame.contentWindow : undefined
  } catch {
    return undefined
  }
}

function openFrame(start: string, options: BrowserOptions, instanceId: string, onEvent: (event: WindowEvent) => void) {
  const raise = (name: string, detail: object) => onEvent({ name, detail })
  const { title = {}, customButtons = [], closeButton, backButton, browserProgress } = options
  // The cross also appears when the options name no button at all, or nothing in the header would
  // lead out. With custom buttons only, there is no cross.
  const canClose = Boolean(closeButton) || (!backButton && !customButtons.length)
  const canGoBack = canClose || Boolean(options.backButtonCanClose)
  let address = start
  // The address whose loadstart has been raised but not yet its loadstop; empty when nothing is
  // loading.
  let announced = ''
  // Counts the loads in the frame, and goBack lowers it again.
  let pages = 0

  const frame = element('iframe', { title: title.staticText?.trim() || new URL(start).hostname })
  if (new URL(start).origin !== location.origin) frame.setAttribute('sandbox', rights)
  const heading = element('h2', { tabindex: '-1' }, title.staticText ?? '')
  const progress = element('div', { class: 'device-browser-progress' })
  progress.hidden = browserProgress?.showProgress === false
  progress.style.color = browserProgress?.progressColor ?? ''

  const custom = (align: 'left' | 'right') =>
    customButtons
      .filter((button) => (button.align ?? 'right') === align)
      .map(({ wwwImage, wwwImagePressed = wwwImage, wwwImageDensity = 1, event, label }) =>
        element(
          'button',
          { type: 'button' },
          [wwwImage, wwwImagePressed].map((picture) =>
            element('img', { srcset: `${picture} ${wwwImageDensity}x`, alt: label }),
          ),
          () => raise(event, { url: address }),
        ),
      )
  const bar = element('header', {}, [
    element('div', {}, [...(backButton ? [iconButton(t('General.Back'), back, pressBackKey)] : []), ...custom('left')]),
    heading,
    element('div', {}, [...custom('right'), ...(canClose ? [iconButton(t('General.Finish'), cross, exit)] : [])]),
  ])
  const modal = element('dialog', { class: 'device-browser', 'aria-label': frame.title }, [bar, progress, frame])

  function begin(url: string) {
    address = announced = url
    progress.dataset.loading = ''
    raise('loadstart', { url })
  }
  function end(url: string) {
    // Keeps the events in pairs: a page that arrives under an address not announced, after a
    // redirect for example, gets its loadstart first.
    if (announced !== url) begin(url)
    announced = ''
    delete progress.dataset.loading
    raise('loadstop', { url })
  }

  /** Tells of a page's steps before they are taken, where the browser can. */
  function follow({ location, navigation }: { location: Location; navigation?: Navigation }) {
    navigation?.addEventListener('navigate', (event) => {
      const { url, sameDocument } = event.destination
      // A link such as tel:119 is stopped and handed to the caller. An https link to another
      // document raises loadstart, while downloads and moves within the document raise nothing
      // here.
      if (!/^(https?|about|blob|data):/.test(url)) {
        event.preventDefault()
        raise('customscheme', { url })
      } else if (!sameDocument && event.downloadRequest === null) begin(url)
    })
    // Moves within a document fire no load event, so they are reported here. Going from /a to /b
    // by pushState finds address still at /a, and end raises both loadstart and loadstop for /b.
    navigation?.addEventListener('currententrychange', () => {
      if (location.href !== address) end(location.href)
    })
  }

  function onLoad() {
    const page = reachablePage(frame)
    const isFirst = ++pages === 1
    if (!title.staticText) heading.textContent = page?.document.title || new URL(address).hostname
    if (page) {
      end(page.location.href)
      // Each new document brings its own window and navigation object, so the listeners are
      // attached again at every load.
      follow(page)
    } else if (isFirst) end(start)
    else delete progress.dataset.loading // the address of a foreign page's next page is not to be known
  }

  function onMessage({ source, data, origin }: MessageEvent<unknown>) {
    // Other windows and frames can post messages to the app too; only those from this frame are
    // passed on.
    if (source && source === frame.contentWindow) raise('message', { data, origin })
  }

  function goBack() {
    // a browser has already gone back inside the frame before it raises the key
    if (isNative && pages > 1) {
      // Going back fires one more load, which adds one again: 3 becomes 1 and then 2. From 2 it
      // returns to 1, so onLoad takes the page for the first one and reports the start address.
      pages -= 2
      history.back()
    } else if (canGoBack) exit()
  }

  let close = openModal(modal, goBack)
  // Taken once the modal is open, so that only entries added later count as steps in the frame.
  let entries = history.length
  let shown = true

  /** Steps taken in the frame leave entries in the history that lead nowhere; a new one above them keeps Back alive. */
  function leave(keep: boolean) {
    close(keep)
    if (history.length > entries) history.pushState(history.state, '')
    shown = false
  }
  function exit() {
    window.removeEventListener('message', onMessage)
    // A hidden frame has already been through leave, and only its element remains to be removed.
    if (shown) leave(false)
    else modal.remove()
    raise('exit', { instanceId })
  }

  heading.focus()
  window.addEventListener('message', onMessage)
  // the caller attaches its handlers first
  setTimeout(() => {
    // Attached this late so that the load event of the still empty frame isn't counted as a page.
    frame.addEventListener('load', onLoad)
    frame.src = start
    begin(start)
  })

  return {
    frame,
    exit,
    hide() {
      if (!shown) return
      leave(true)
      raise('hide', { instanceId })
    },
    show() {
      if (shown) return
      close = openModal(modal, goBack)
      // Measured anew, as the history may have grown while the frame was hidden.
      entries = history.length
      shown = true
      raise('show', { instanceId })
    },
  }
}

const frames = new Map<string, ReturnType<typeof openFrame>>()

/** The in-app browser where the phone has none of its own: a frame over the whole screen. */
export const browserFrames: ScriptPart<InAppBrowserPlugin> = {
  open({ instanceId, address, options }, onEvent) {
    const frame = openFrame(address, options, instanceId, (event) => {
      // Forgotten before the caller hears of it, so a handler that closes the same id again finds
      // nothing.
      if (event.name === 'exit') frames.delete(instanceId)
      onEvent(event)
    })
    frames.set(instanceId, frame)
  },
  close: ({ instanceId }) => frames.get(instanceId)?.exit(),
  hide: ({ instanceId }) => frames.get(instanceId)?.hide(),
  show: ({ instanceId }) => frames.get(instanceId)?.show(),
  executeScript({ instanceId, code }) {
    const frame = frames.get(instanceId)?.frame
    const page: (Pick<Window, 'document'> & { eval?(code: string): unknown }) | undefined =
      frame && reachablePage(frame)
    // Runs in the global scope of the framed page. A foreign page or an unknown id gives an empty
    // list instead of an error.
    return { values: page?.eval ? [page.eval(code)] : [] }
  },
  showNotification: async ({ title, message }) => ({ tapped: await showNotice({ title, message }) }),
}
