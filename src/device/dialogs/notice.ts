import { element } from './element'
import { openMessage } from './modal'

const showTime = 5000

export interface Notice {
  title: string
  subtitle?: string
  message: string
  /** Image URL. */
  icon?: string
  /** Shown at once, before all others. */
  isAlarm?: boolean
  /** Stays until it is tapped. Other alarms come before it. */
  stays?: boolean
}

/** The first is on the screen. */
const queue: { notice: Notice; resolve: (isTapped: boolean) => void }[] = []
let shown: Notice | undefined
let hide = () => {}

const rankOf = ({ isAlarm, stays }: Notice) => (isAlarm ? 2 : 0) - (stays ? 1 : 0)

/** Draws a banner. Calls `end` when it is tapped, or after 5 s from when the app is visible. */
function draw({ title, subtitle, message, icon, stays }: Notice, end: (isTapped: boolean) => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const count = () => {
    if (!document.hidden && !stays) timer ??= setTimeout(() => end(false), showTime)
  }
  const content = [
    ...(icon ? [element('img', { src: icon, alt: '' })] : []),
    element('strong', {}, title),
    ...(subtitle ? [element('span', {}, subtitle)] : []),
    element('span', {}, message),
  ]
  const banner = element('div', { class: 'device-notice', role: 'status' }, [
    element('button', { type: 'button' }, content, () => end(true)),
  ])
  const close = openMessage(banner)
  document.addEventListener('visibilitychange', count)
  count()
  return () => {
    clearTimeout(timer)
    document.removeEventListener('visibilitychange', count)
    close()
  }
}

function showFirst() {
  const first = queue[0]
  if (shown === first?.notice) return
  hide()
  shown = first?.notice
  hide = first ? draw(first.notice, finish) : () => {}
}

function finish(isTapped: boolean) {
  queue.shift()?.resolve(isTapped)
  showFirst()
}

/** Shows a banner once those before it are gone. Resolves to whether it was tapped. */
export function showNotice(notice: Notice): Promise<boolean> {
  return new Promise((resolve) => {
    const place = queue.findIndex((other) => rankOf(other.notice) < rankOf(notice))
    queue.splice(place < 0 ? queue.length : place, 0, { notice, resolve })
    showFirst()
  })
}

/** Alarms stay. */
export function dismissNotices() {
  const alarms = queue.filter(({ notice }) => notice.isAlarm)
  for (const { resolve } of queue.splice(alarms.length)) resolve(false)
  showFirst()
}
