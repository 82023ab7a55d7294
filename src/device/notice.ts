import { element } from './element'
import { openMessage } from './modal'

const showTime = 5000

let hideShown = () => {}

/** A message at the top until it could be seen for five seconds or the next one comes; answers whether it was tapped. */
export function showNotice({ title, message }: { title: string; message: string }): Promise<boolean> {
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
    const words = [element('strong', {}, title), element('span', {}, message)]
    const notice = element('div', { class: 'device-notice', role: 'status' }, [
      element('button', { type: 'button' }, words, () => end(true)),
    ])
    hideShown = () => end(false)
    const close = openMessage(notice)
    document.addEventListener('visibilitychange', count)
    count()
  })
}
