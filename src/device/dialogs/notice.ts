import { t } from '@/i18n/messages'
import { ignoreTaps } from '@/ui/ignoreTaps'
import { placeOnTop } from '@/ui/placeOnTop'
import { backStackChange } from './backStack'
import { element } from './element'
import { isSpinnerShown } from './spinner'

const showTime = 5000
const leaveTime = 200

export interface Notice {
  title: string
  subtitle?: string
  message: string
  /** Image URL. */
  icon?: string
}

/** Lies above everything, with the alarms first. `openModal` lifts it above each new modal. */
const board = element('div', { class: 'device-notices' })

/** Native web pages would cover the board, so they make room for it. */
const reportHeight = () =>
  document.documentElement.style.setProperty('--device-notices-height', `${board.offsetHeight}px`)

function closeButton(onTap: () => void) {
  const button = element('button', { type: 'button', class: 'close', 'aria-label': t('General.Close') }, [], onTap)
  button.innerHTML = '<svg viewBox="0 0 24 24" aria-hidden="true"><path d="M18 6L6 18M6 6l12 12" /></svg>'
  return button
}

/** Draws a banner; an alarm's can be closed. Returns the function that removes it. */
function draw({ title, subtitle, message, icon }: Notice, isAlarm: boolean, end: (isTapped: boolean) => void) {
  const content = [
    ...(icon ? [element('img', { src: icon, alt: '' })] : []),
    element('strong', {}, title),
    ...(subtitle ? [element('span', {}, subtitle)] : []),
    element('span', {}, message),
  ]
  const onTap = (isTapped: boolean) => () => {
    if (!isAlarm && isSpinnerShown()) return // it would leave the page before the outcome shows
    ignoreTaps()
    end(isTapped)
  }
  const banner = element('div', { class: 'device-notice', role: isAlarm ? 'alert' : 'status' }, [
    element('button', { type: 'button' }, content, onTap(true)),
    ...(isAlarm ? [closeButton(onTap(false))] : []),
  ])
  if (isAlarm) board.prepend(banner)
  else board.append(banner)
  board.dataset.open = ''
  placeOnTop(board)
  reportHeight()

  return () => {
    banner.inert = true
    setTimeout(() => {
      banner.remove()
      reportHeight()
      if (board.childElementCount) return
      delete board.dataset.open
      board.remove()
    }, leaveTime)
  }
}

/** The first is on the screen. */
const queue: { notice: Notice; resolve: (isTapped: boolean) => void }[] = []
let hideFirst = () => {}

/** It stays for 5 s in which the app is visible and no spinner blocks the screen. */
function showFirst() {
  const [first] = queue
  if (!first) return
  let timer: ReturnType<typeof setTimeout> | undefined
  const count = () => {
    if (!document.hidden && !isSpinnerShown()) return void (timer ??= setTimeout(() => endFirst(false), showTime))
    clearTimeout(timer)
    timer = undefined
  }
  const remove = draw(first.notice, false, endFirst)
  const listening = new AbortController()
  for (const event of ['visibilitychange', backStackChange])
    document.addEventListener(event, count, { signal: listening.signal })
  count()
  hideFirst = () => {
    hideFirst = () => {}
    clearTimeout(timer)
    listening.abort()
    remove()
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

/** Shows a banner at once, until it is tapped or closed, or `end` is aborted. Resolves to whether it was tapped. */
export function showAlarmNotice(notice: Notice, end: AbortSignal): Promise<boolean> {
  return new Promise((resolve) => {
    const finish = (isTapped: boolean) => {
      remove()
      resolve(isTapped)
    }
    const remove = draw(notice, true, finish)
    end.addEventListener('abort', () => finish(false), { once: true })
  })
}
