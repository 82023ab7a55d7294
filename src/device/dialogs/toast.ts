import { registerPlugin } from '@capacitor/core'
import type { ToastPlugin } from '@capacitor/toast'
import { element } from './element'
import { openMessage } from './modal'
import { isNative } from '../platform'

const showTime = 2000
const highestBar = 160

/** How far the bar at the lower edge reaches up, be it tabs, a footer button or none. */
function bottomBarHeight() {
  let place = document.elementFromPoint(innerWidth / 2, innerHeight - 1)
  while (place && place.clientHeight < highestBar) {
    if (/absolute|fixed|sticky/.test(getComputedStyle(place).position))
      return innerHeight - place.getBoundingClientRect().top
    place = place.parentElement
  }
  return 0
}

let hideShown = () => {}

const ownToast: ToastPlugin = {
  show: ({ text }) =>
    new Promise((resolve) => {
      hideShown()
      const toast = element('div', { class: 'device-toast', role: 'status' }, text)
      toast.style.bottom = `${bottomBarHeight() + 16}px`
      const close = openMessage(toast)
      hideShown = () => {
        clearTimeout(timer)
        hideShown = () => {}
        close()
        resolve()
      }
      const timer = setTimeout(hideShown, showTime)
    }),
}

const Toast = registerPlugin<ToastPlugin>('Toast', { web: ownToast })

/** Ends when the message is gone again; a new message takes the place of the one that shows. */
export async function showToast(message: string): Promise<void> {
  await Toast.show({ text: message, duration: 'short', position: 'bottom' })
  // a phone's own toast answers as soon as it shows
  if (isNative) await new Promise((resolve) => setTimeout(resolve, showTime))
}
