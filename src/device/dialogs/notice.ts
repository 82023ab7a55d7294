import { element } from './element'
import { openMessage } from './modal'

const showTime = 5000

let hideShown = () => {}

interface Notice {
  title: string
  subtitle?: string
  message: string
  /** Image URL. */
  icon?: string
}

/** Shows a banner until the next one, or for 5 s from when the app is visible. Resolves to whether it was tapped. */
export function showNotice({ title, subtitle, message, icon }: Notice): Promise<boolean> {
  hideShown()
  return new Promise((resolve) => {
    let timer: ReturnType<typeof setTimeout> | undefined
    const count = () => {
      if (!document.hidden) timer ??= setTimeout(() => end(false), showTime)
    }
    const end = (tapped: boolean) => {
      clearTimeout(timer)
      document.removeEventListener('visibilitychange', count)
      hideShown = () => {}
      close()
      resolve(tapped)
    }
    const content = [
      ...(icon ? [element('img', { src: icon, alt: '' })] : []),
      element('strong', {}, title),
      ...(subtitle ? [element('span', {}, subtitle)] : []),
      element('span', {}, message),
    ]
    const notice = element('div', { class: 'device-notice', role: 'status' }, [
      element('button', { type: 'button' }, content, () => end(true)),
    ])
    hideShown = () => end(false)
    const close = openMessage(notice)
    document.addEventListener('visibilitychange', count)
    count()
  })
}
