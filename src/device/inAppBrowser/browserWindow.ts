import './browserWindow.css'
import { t } from '@/i18n/messages'
import { element } from '../dialogs/element'
import { openModal, putDialogsAside } from '../dialogs/modal'
import { pressBackKey } from '../lifeCycle'
import { isNative } from '../platform'
import { openFramePage } from './framePage'
import type { BrowserButton, BrowserOptions } from './inAppBrowser'
import { openNativePage } from './nativePage'

/** The part of a window that shows web pages. */
export interface PageView {
  element: HTMLElement
  load: (url: string, options?: { replace?: boolean }) => void
  goBack: () => void
  execute: (code: string) => void
  close: () => void
}

/** What a page view reports. */
export interface PageReports {
  started: (url: string) => void
  /** Without a URL, the page's address is unknown. */
  loaded: (url?: string, title?: string) => void
  scheme: (url: string) => void
  message: (data: unknown, origin: string) => void
  /** There is no page to go back to. */
  leave: () => void
  closed: () => void
}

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

const swipeLength = 60

function onSwipeDown(bar: HTMLElement, handler: () => void) {
  let from = Infinity
  bar.addEventListener('pointerdown', (event) => {
    if (event.target instanceof Element && event.target.closest('button')) return
    from = event.clientY
    bar.setPointerCapture(event.pointerId)
  })
  bar.addEventListener('pointerup', ({ clientY }) => {
    if (clientY - from > swipeLength) handler()
    from = Infinity
  })
}

/** Minimised windows are shown at the edge of the screen. */
const shelf = element('div', { class: 'device-browser-shelf' })

export function openWindow(start: string, options: BrowserOptions, raise: (name: string, detail?: object) => void) {
  const { title, customButtons = [], closeButton = true, backButton = true, browserProgress } = options
  const canClose = closeButton || (!backButton && !customButtons.length)
  /** In a window without the standard buttons, the back key presses this one. */
  const ownBackButton = customButtons.find(({ icon }) => icon === 'close' || icon === 'back')
  let address = start
  let announced = ''

  const heading = element('h2', { tabindex: '-1' }, title)
  /** The line runs from right to left, so that a long name is cut in front: its end tells who owns the site. */
  const hostName = element('bdi', { dir: 'ltr' })
  const hostLine = element('small', { dir: 'rtl' }, [hostName])
  const progress = element('div', { class: 'device-browser-progress' })
  progress.hidden = browserProgress?.showProgress === false
  /** Sites with their own progress indicator get a spinner until their first page has loaded. */
  const opening = element('div', { class: 'device-browser-opening device-spinner-sign' })
  opening.hidden = !progress.hidden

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
  const modal = element('dialog', { class: 'device-browser' }, [bar, progress, opening])

  function showName(url: string, pageTitle?: string) {
    const isForeign = options.isForeign?.(url)
    const givenTitle = title?.trim()
    hostName.textContent = new URL(url).hostname
    if (isForeign) {
      heading.replaceChildren(...(givenTitle ? [element('span', {}, givenTitle)] : []), hostLine)
      return setName([givenTitle, hostName.textContent].filter(Boolean).join(' '))
    }
    const name = pageTitle || hostName.textContent
    heading.textContent = title || name
    setName(givenTitle || name)
  }

  function started(url: string) {
    address = announced = url
    if (options.isForeign?.(url)) showName(url)
    progress.dataset.loading = ''
    raise('loadstart', { url })
  }

  const openPage = isNative ? openNativePage : openFramePage
  const page = openPage(options, {
    started(url) {
      if (announced !== url) started(url)
    },
    loaded(url, pageTitle) {
      opening.remove()
      if (url && announced !== url) started(url)
      showName(address, pageTitle)
      announced = ''
      delete progress.dataset.loading
      if (url) raise('loadstop', { url })
    },
    scheme: (url) => raise('customscheme', { url }),
    message: (data, origin) => raise('message', { data, origin }),
    leave() {
      if (canClose || backButton) exit()
      else if (ownBackButton) raise(ownBackButton.event, { url: address })
    },
    closed: exit,
  })
  modal.append(page.element)

  /** Sets the window's accessible name, which is needed even when no title shows. */
  const setName = (name: string) => (page.element.title = heading.ariaLabel = modal.ariaLabel = name)
  setName(title?.trim() || new URL(start).hostname)

  const showDialogs = putDialogsAside()
  let close = openModal(modal, page.goBack)
  showDialogs() // above the page, since they have to be read or finished
  let shown = true

  /** The frame may have left dead history entries. Pushing a new one keeps the browser's Back button working. */
  function leave(keep: boolean) {
    close(keep)
    if (!isNative) history.pushState(history.state, '')
    shown = false
  }
  function exit() {
    page.close()
    waiting.remove()
    if (shown) leave(false)
    else modal.remove()
    raise('exit')
  }
  function hide() {
    if (!shown) return
    leave(true)
    raise('hide')
  }
  function show() {
    if (shown) return
    waiting.remove()
    close = openModal(modal, page.goBack)
    shown = true
    raise('show')
  }

  const waiting = iconButton('', 'waiting', show)
  function putAside() {
    hide()
    waiting.ariaLabel = t('Browser.ComeBack', { title: page.element.title })
    if (!shelf.isConnected) document.body.append(shelf)
    shelf.append(waiting)
  }

  const makeRoom = options.canBePutAside ? putAside : exit

  if (options.canBePutAside) onSwipeDown(bar, putAside)
  heading.focus()
  page.load(start)

  return { load: page.load, execute: page.execute, exit, makeRoom, hide, show }
}
