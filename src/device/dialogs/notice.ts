import { t } from '@/i18n/messages'
import { placeOnTop } from '@/ui/placeOnTop'
import { backStackChange } from './backStack'
import { element } from './element'
import { isSpinnerShown } from './spinner'

const showTime = 5000
/** Longer than the fading, so that a tap on a notice that is just going away doesn't land on the page below. */
const fadeTime = 400
const leaveTime = 200

export interface Notice {
  title: string
  subtitle?: string
  message: string
  /** Image URL. */
  icon?: string
  /** Such as "14:05". */
  time?: string
}

/** Lies above everything, with the alarms first. `openModal` lifts it above each new modal. */
const board = element('div', { class: 'device-notices' })

/** Native web pages would cover the board, so they make room for it. */
const reportHeight = () =>
  document.documentElement.style.setProperty('--device-notices-end', `${board.offsetTop + board.offsetHeight}px`)

function closeButton(onTap: () => void) {
  const button = element('button', { type: 'button', class: 'close', 'aria-label': t('General.Close') }, [], onTap)
  button.innerHTML = '<svg viewBox="0 0 24 24" aria-hidden="true"><path d="M18 6L6 18M6 6l12 12" /></svg>'
  return button
}

/** Draws a banner; an alarm's can be closed. */
function draw(
  { title, subtitle, message, icon, time }: Notice,
  isAlarm: boolean,
  onAnswer: (isTapped: boolean) => void,
) {
  const content = [
    ...(icon ? [element('img', { src: icon, alt: '' })] : []),
    element('strong', {}, title),
    ...(subtitle ? [element('span', {}, subtitle)] : []),
    element('span', {}, message),
    ...(time ? [element('small', {}, time)] : []),
  ]
  const onTap = (isTapped: boolean) => () => {
    if (!isAlarm && isSpinnerShown()) return // it would leave the page before the outcome shows
    onAnswer(isTapped)
  }
  return element('div', { class: 'device-notice', role: isAlarm ? 'alert' : 'status' }, [
    element('button', { type: 'button' }, content, onTap(true)),
    ...(isAlarm ? [closeButton(onTap(false))] : []),
  ])
}

function openBoard() {
  board.dataset.open = ''
  placeOnTop(board)
  reportHeight()
}

function remove(banner: HTMLElement) {
  banner.inert = true
  setTimeout(() => {
    banner.remove()
    reportHeight()
    if (board.childElementCount) return
    delete board.dataset.open
    board.remove()
  }, leaveTime)
}

/** The first is on the screen. */
const queue: { notice: Notice; resolve: (isTapped: boolean) => void }[] = []
let hideFirst = () => {}

/** It stays for 5 s in which the app is visible and no spinner blocks the screen. */
function showFirst() {
  const [first] = queue
  if (!first) return
  let timer: ReturnType<typeof setTimeout> | undefined
  const banner = draw(first.notice, false, endFirst)
  const fade = () => {
    banner.dataset.fading = ''
    timer = setTimeout(() => endFirst(false), fadeTime)
  }
  const count = () => {
    if (!document.hidden && !isSpinnerShown()) return void (timer ??= setTimeout(fade, showTime - fadeTime))
    clearTimeout(timer)
    timer = undefined
    delete banner.dataset.fading
  }
  board.append(banner)
  openBoard()
  const listening = new AbortController()
  for (const event of ['visibilitychange', backStackChange])
    document.addEventListener(event, count, { signal: listening.signal })
  count()
  hideFirst = () => {
    hideFirst = () => {}
    clearTimeout(timer)
    listening.abort()
    remove(banner)
  }
}

function endFirst(isTapped: boolean) {
  hideFirst()
  queue.shift()?.resolve(isTapped)
  showFirst()
}

/** Shows a banner once those before it are gone. Resolves to whether it was tapped. */
export function showNotice(notice: Notice): Promise<boolean> {
  return new Promise((resolve) => {
    if (queue.push({ notice, resolve }) === 1) showFirst()
  })
}

/** Alarms stay. */
export function dismissNotices() {
  hideFirst()
  for (const { resolve } of queue.splice(0)) resolve(false)
}

const alarms = new Map<string, HTMLElement>()

/** Shows these alarms at once and until they are left out, in their order and above the other notices. */
export function showAlarms(notices: Map<string, Notice>, onAnswer: (key: string, isTapped: boolean) => void) {
  for (const [key, banner] of alarms)
    if (!notices.has(key)) {
      alarms.delete(key)
      remove(banner)
    }
  let last: HTMLElement | undefined
  for (const [key, notice] of notices) {
    const banner = alarms.get(key) ?? draw(notice, true, (isTapped) => onAnswer(key, isTapped))
    if (!alarms.has(key)) {
      if (last) last.after(banner)
      else board.prepend(banner)
      openBoard()
    }
    alarms.set(key, banner)
    last = banner
  }
}
