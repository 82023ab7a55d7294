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
  /** Identifies what an alarm's message begins with. Once that is something else, the message is shown from its start. */
  first?: string
}

/** Lies above everything, with the alarms first. `openModal` lifts it above each new modal. */
const board = element('div', { class: 'device-notices' })

/** Native web pages would cover the board, so they make room for it. */
const reportHeight = () =>
  document.documentElement.style.setProperty('--device-notices-end', `${board.offsetTop + board.offsetHeight}px`)

function closeButton(onTap: () => void) {
  // As with a button that orders, somebody impatient would also close what has moved under the finger.
  const button = element(
    'button',
    { type: 'button', class: 'close final', 'aria-label': t('General.Close') },
    [],
    onTap,
  )
  button.innerHTML = '<svg viewBox="0 0 24 24" aria-hidden="true"><path d="M18 6L6 18M6 6l12 12" /></svg>'
  return button
}

const contentOf = ({ title, subtitle, message, icon, time }: Notice) => [
  ...(icon ? [element('img', { src: icon, alt: '' })] : []),
  element('strong', {}, title),
  ...(subtitle ? [element('span', {}, subtitle)] : []),
  element('span', {}, message),
  ...(time ? [element('small', {}, time)] : []),
]

/** Draws a banner; an alarm's can be closed. */
function draw(notice: Notice, isAlarm: boolean, onAnswer: (isTapped: boolean) => void) {
  const onTap = (isTapped: boolean) => () => {
    if (!isAlarm && isSpinnerShown()) return // it would leave the page before the outcome shows
    onAnswer(isTapped)
  }
  return element('div', { class: 'device-notice', role: isAlarm ? 'alert' : 'status' }, [
    element('button', { type: 'button' }, contentOf(notice), onTap(true)),
    ...(isAlarm ? [closeButton(onTap(false))] : []),
  ])
}

function openBoard() {
  // Placing it again would draw the banners on it anew, and ignore taps on them for a moment.
  if (board.dataset.open === undefined) placeOnTop(board)
  board.dataset.open = ''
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

/** Those that wait for the one on the screen. */
const queue: { notice: Notice; resolve: (isTapped: boolean) => void }[] = []
/** What ends the one on the screen, after those that still fade. */
const endings = new Set<(isTapped: boolean) => void>()
let isShowing = false

/** It stays for 5 s in which it can be seen, and no spinner blocks the screen. Alarms may push it out of sight. */
function showNext() {
  const next = queue.shift()
  isShowing = !!next
  if (!next) return
  let timer: ReturnType<typeof setTimeout> | undefined
  let isFading = false
  let isInView = false
  const listening = new AbortController()
  const banner = draw(next.notice, false, end)

  function end(isTapped: boolean) {
    clearTimeout(timer)
    listening.abort()
    endings.delete(end)
    remove(banner)
    next?.resolve(isTapped)
    if (!isFading) showNext()
  }
  /** Lies above the next one meanwhile, for those who were about to tap it. */
  function fade() {
    isFading = true
    listening.abort()
    banner.dataset.fading = ''
    timer = setTimeout(end, fadeTime, false)
    showNext()
  }
  const count = () => {
    if (isInView && !document.hidden && !isSpinnerShown()) return void (timer ??= setTimeout(fade, showTime - fadeTime))
    clearTimeout(timer)
    timer = undefined
  }
  endings.add(end)
  board.append(banner)
  openBoard()
  for (const event of ['visibilitychange', backStackChange])
    document.addEventListener(event, count, { signal: listening.signal })
  const observer = new IntersectionObserver(
    (entries) => {
      isInView = entries.at(-1)?.isIntersecting ?? false
      count()
    },
    { threshold: 0.3 }, // a dialog never leaves room for the whole of a tall one
  )
  observer.observe(banner)
  listening.signal.addEventListener('abort', () => observer.disconnect())
}

/** Shows a banner once those before it are gone. Resolves to whether it was tapped. */
export function showNotice(notice: Notice): Promise<boolean> {
  return new Promise((resolve) => {
    queue.push({ notice, resolve })
    if (!isShowing) showNext()
  })
}

/** Alarms stay. */
export function dismissNotices() {
  for (const { resolve } of queue.splice(0)) resolve(false)
  for (const end of endings) end(false)
}

/** Drawn anew, the banner would ignore taps for a moment, again and again while alarms come in. */
function changeContent(banner: HTMLElement, notice: Notice, isReadOn: boolean) {
  const findMessage = () => banner.querySelector('button > span:last-of-type')
  const { scrollTop = 0 } = findMessage() ?? {}
  banner.querySelector('button')?.replaceChildren(...contentOf(notice))
  const message = findMessage()
  if (message && isReadOn) message.scrollTop = scrollTop
}

const isBefore = (one: Node, other: Node) =>
  Boolean(one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING)

const alarms = new Map<string, { banner: HTMLElement; notice: Notice }>()

/** Shows these alarms at once and until they are left out, in their order and above the other notices. */
export function showAlarms(notices: Map<string, Notice>, onAnswer: (key: string, isTapped: boolean) => void) {
  for (const [key, { banner }] of alarms)
    if (!notices.has(key)) {
      alarms.delete(key)
      remove(banner)
    }
  let last: HTMLElement | undefined
  for (const [key, notice] of notices) {
    const known = alarms.get(key)
    const banner = known?.banner ?? draw(notice, true, (isTapped) => onAnswer(key, isTapped))
    const isReadOn = !!known && known.notice.first === notice.first
    const hasMoved = !!known && !!last && !isBefore(last, banner)
    const hasChanged = JSON.stringify(known?.notice) !== JSON.stringify(notice)
    if (!known || hasMoved) {
      if (last) last.after(banner)
      else board.prepend(banner)
    }
    if (known && hasChanged) changeContent(banner, notice, isReadOn)
    // Placed again, the board shows its top, where the worst one is, and ignores taps on what has moved.
    if (hasMoved || (!isReadOn && board.scrollTop)) delete board.dataset.open
    if (hasMoved || hasChanged) openBoard()
    alarms.set(key, { banner, notice })
    last = banner
  }
}
