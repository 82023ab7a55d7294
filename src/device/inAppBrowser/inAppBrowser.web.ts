/*
 * Shows web pages in an iframe inside a modal dialog, under a bar with a title and buttons. Each
 * opened window is a closure whose functions share the current address, the load in progress and
 * whether the window is shown. A load passes through `load`, `begin`, `onLoad` and `end`, which
 * report it through the caller's `onEvent`. The exported object finds a window by its `instanceId`
 * and forwards calls to it; after the exit event the id is forgotten, and further calls for it do
 * nothing.
 */
import './inAppBrowser.web.css'
import { t } from '@/i18n/messages'
import { element } from '../dialogs/element'
import type { BrowserButton, BrowserOptions, InAppBrowserPlugin, WindowEvent } from './inAppBrowser'
import { pressBackKey } from '../lifeCycle'
import { openModal } from '../dialogs/modal'
import { showNotice } from '../dialogs/notice'
import { isNative, type ScriptPart } from '../platform'

/** The iframe sandbox for cross-origin pages: everything but navigating the app's own window. */
const rights =
  'allow-scripts allow-same-origin allow-forms allow-popups allow-popups-to-escape-sandbox allow-modals allow-downloads'

const icons: Record<BrowserButton['icon'] | 'aside' | 'waiting', string> = {
  back: 'M5 12h14M5 12l6 6M5 12l6-6',
  close: 'M18 6L6 18M6 6l12 12',
  home: 'M5 12H3l9-9l9 9h-2M5 12v7a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2v-7M9 21v-6a2 2 0 0 1 2-2h2a2 2 0 0 1 2 2v6',
  group:
    'M5 7a4 4 0 1 0 8 0a4 4 0 1 0-8 0M3 21v-2a4 4 0 0 1 4-4h4a4 4 0 0 1 4 4v2M16 3.13a4 4 0 0 1 0 7.75M21 21v-2a4 4 0 0 0-3-2.85',
  aside: 'M6 9l6 6l6-6',
  waiting: 'M3 7a2 2 0 0 1 2-2h14a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2zM3 9h18M6 7h.01',
}

function iconButton(label: string, icon: keyof typeof icons, onTap: () => void) {
  const button = element('button', { type: 'button', 'aria-label': label }, [], onTap)
  button.innerHTML = `<svg viewBox="0 0 24 24" aria-hidden="true"><path d="${icons[icon]}" /></svg>`
  return button
}

/** The frame's window, if it is same-origin. */
function reachablePage(frame: HTMLIFrameElement) {
  // Reading `document` of a cross-origin window throws, which is how such a page is recognised.
  try {
    return frame.contentWindow?.document ? frame.contentWindow : undefined
  } catch {
    return undefined
  }
}

const swipeLength = 60

/**
 * `from` is Infinity while no swipe is under way, so the difference is then never above the limit.
 * A press at 20 released at 90 counts (70 > 60); one released at 80 doesn't.
 */
function onSwipeDown(bar: HTMLElement, handler: () => void) {
  let from = Infinity
  bar.addEventListener('pointerdown', (event) => {
    // Capturing the pointer here would take the tap away from the button.
    if (event.target instanceof Element && event.target.closest('button')) return
    from = event.clientY
    // The finger usually ends up over the frame, which would otherwise receive the pointerup.
    bar.setPointerCapture(event.pointerId)
  })
  bar.addEventListener('pointerup', ({ clientY }) => {
    if (clientY - from > swipeLength) handler()
    from = Infinity
  })
}

/** Minimised windows are shown at the edge of the screen. */
const shelf = element('div', { class: 'device-browser-shelf' })

function openFrame(start: string, options: BrowserOptions, instanceId: string, onEvent: (event: WindowEvent) => void) {
  const raise = (name: string, detail: object) => onEvent({ name, detail })
  const { title, customButtons = [], closeButton = true, backButton = true, browserProgress } = options
  // Also decides whether the back key may close the window, in `goBack`.
  const canClose = closeButton || (!backButton && !customButtons.length)
  /** In a window without the standard buttons, the back key presses this one. */
  const ownCloseButton = customButtons.find(({ icon }) => icon === 'close')
  let address = ''
  /** The last URL that we loaded; a cross-origin page's own location can't be read. */
  let destination = ''
  // The URL whose loadstart has been raised but not yet its loadstop; empty between loads.
  let announced = ''
  // Counts load events, so that `goBack` knows whether there is a page to return to.
  let pages = 0

  const frame = element('iframe', {})
  const heading = element('h2', { tabindex: '-1' }, title)
  const progress = element('div', { class: 'device-browser-progress' })
  progress.hidden = browserProgress?.showProgress === false
  /** Sites with their own progress indicator get a spinner until their first page has loaded. */
  const opening = element('div', { class: 'device-browser-opening device-spinner-sign' })
  opening.hidden = !progress.hidden

  // The handler reads `address` at the tap, so the event carries the page of that moment.
  const custom = (side: BrowserButton['align']) =>
    customButtons
      .filter(({ align }) => align === side)
      .map(({ label, icon, event }) => iconButton(label, icon, () => raise(event, { url: address })))
  const bar = element('header', {}, [
    element('div', {}, [
      ...(backButton ? [iconButton(t('General.Back'), 'back', pressBackKey)] : []),
      ...custom('left'),
    ]),
    heading,
    element('div', {}, [
      ...custom('right'),
      ...(options.canBePutAside ? [iconButton(t('Browser.PutAside'), 'aside', putAside)] : []),
      ...(canClose ? [iconButton(t('General.Finish'), 'close', exit)] : []),
    ]),
  ])
  const modal = element('dialog', { class: 'device-browser' }, [bar, progress, frame, opening])

  /** Sets the window's accessible name, which is needed even when no title shows. */
  const setName = (name: string) => (frame.title = heading.ariaLabel = modal.ariaLabel = name)
  // A title of spaces leaves the heading blank but can't serve as an accessible name, so the host
  // stands in until a page has loaded.
  setName(title?.trim() || new URL(start).hostname)

  function begin(url: string) {
    address = announced = url
    progress.dataset.loading = ''
    raise('loadstart', { url })
  }
  function end(url: string) {
    // Gives each loadstop a loadstart for the same URL. If /a was announced but /b arrives, the
    // events are loadstart /a, loadstart /b, loadstop /b.
    if (announced !== url) begin(url)
    announced = ''
    delete progress.dataset.loading
    raise('loadstop', { url })
  }

  /** Reports navigations before they happen, where the Navigation API is available. */
  function follow({ location, navigation }: { location: Location; navigation?: Navigation }) {
    navigation?.addEventListener('navigate', (event) => {
      const { url, sameDocument } = event.destination
      if (!/^(https?|about|blob|data):/.test(url)) {
        // Cancels the navigation, so the frame keeps its page.
        event.preventDefault()
        raise('customscheme', { url })
      } else if (!sameDocument && event.downloadRequest === null && announced !== url) begin(url)
    })
    // Catches navigations within the page, such as a new hash, which raise no load event. An entry
    // change that leaves the URL as it was is ignored.
    navigation?.addEventListener('currententrychange', () => {
      if (location.href !== address) end(location.href)
    })
  }

  // `follow` has to be called for every page, because its listeners belong to the window object of
  // that page. A cross-origin page can be reported only if `load` requested it; after a link
  // inside such a page, only the progress bar is cleared.
  function onLoad() {
    const page = reachablePage(frame)
    pages++
    opening.remove()
    const name = page?.document.title || new URL(address).hostname
    if (!title) heading.textContent = name
    if (!title?.trim()) setName(name)
    if (page) {
      end(page.location.href)
      follow(page)
    } else if (destination) end(destination)
    else delete progress.dataset.loading
    // Otherwise the next cross-origin page would be reported under this URL.
    destination = ''
  }

  function load(url: string) {
    destination = url
    // The sandbox applies from the next navigation, so it is set before `src`. It is never
    // removed, even if a same-origin page follows.
    if (new URL(url).origin !== location.origin) frame.setAttribute('sandbox', rights)
    frame.src = url
    // The navigate listener or an earlier call may have announced this URL already.
    if (announced !== url) begin(url)
  }

  function onMessage({ source, data, origin }: MessageEvent<unknown>) {
    // Without the first check, a message without a source would match a frame that has no window.
    if (source && source === frame.contentWindow) raise('message', { data, origin })
  }

  function goBack() {
    // a browser has already gone back inside the frame by the time the back event fires
    if (isNative && pages > 1) {
      // The page returned to raises a load event, which adds one again: from 3 pages to 1, then 2.
      pages -= 2
      history.back()
    } else if (canClose || backButton) exit()
    else if (ownCloseButton) raise(ownCloseButton.event, { url: address })
  }

  let close = openModal(modal, goBack)
  // The history length at opening; anything above it in `leave` came from navigation since then.
  let entries = history.length
  let shown = true

  /** Navigating in the frame leaves dead history entries; pushing a new one keeps the browser's Back button working. */
  function leave(keep: boolean) {
    close(keep)
    if (history.length > entries) history.pushState(history.state, '')
    shown = false
  }
  // A window that is put aside has already been through `leave`, so only its element is left to
  // remove. The event comes last, when everything is gone.
  function exit() {
    window.removeEventListener('message', onMessage)
    waiting.remove()
    if (shown) leave(false)
    else modal.remove()
    raise('exit', { instanceId })
  }
  function hide() {
    if (!shown) return
    leave(true)
    raise('hide', { instanceId })
  }
  function show() {
    if (shown) return
    waiting.remove()
    // Opening again gives a new `close` function and a new history length to compare with.
    close = openModal(modal, goBack)
    entries = history.length
    shown = true
    raise('show', { instanceId })
  }

  const waiting = iconButton('', 'waiting', show)
  // The label is set here because the page's name can have changed since the last time. Appending
  // the same button again moves it, so a window has at most one on the shelf.
  function putAside() {
    hide()
    waiting.ariaLabel = t('Browser.ComeBack', { title: frame.title })
    if (!shelf.isConnected) document.body.append(shelf)
    shelf.append(waiting)
  }

  if (options.canBePutAside) onSwipeDown(bar, putAside)
  heading.focus()
  window.addEventListener('message', onMessage)
  // deferred, so that the caller can attach its listeners first
  setTimeout(() => {
    // Attached only now, so that a load event of the still empty frame isn't counted as a page.
    frame.addEventListener('load', onLoad)
    load(start)
  })

  return { frame, load, exit, hide, show }
}

const frames = new Map<string, ReturnType<typeof openFrame>>()

/** The web implementation of the in-app browser: a full-screen iframe. */
export const inAppBrowserWeb: ScriptPart<InAppBrowserPlugin> = {
  open({ instanceId, address, options }, onEvent) {
    const frame = openFrame(address, options, instanceId, (event) => {
      // Forgets the window before the caller hears of its exit.
      if (event.name === 'exit') frames.delete(instanceId)
      onEvent(event)
    })
    frames.set(instanceId, frame)
  },
  load: ({ instanceId, address }) => frames.get(instanceId)?.load(address),
  close: ({ instanceId }) => frames.get(instanceId)?.exit(),
  hide: ({ instanceId }) => frames.get(instanceId)?.hide(),
  show: ({ instanceId }) => frames.get(instanceId)?.show(),
  // Gives no values if the window is unknown or its page is cross-origin. Otherwise the code runs
  // in the page's own global scope, and its result is the single value.
  executeScript({ instanceId, code }) {
    const frame = frames.get(instanceId)?.frame
    const page: (Pick<Window, 'document'> & { eval?(code: string): unknown }) | undefined =
      frame && reachablePage(frame)
    return { values: page?.eval ? [page.eval(code)] : [] }
  },
  showNotification: async ({ title, message }) => ({ tapped: await showNotice({ title, message }) }),
}
