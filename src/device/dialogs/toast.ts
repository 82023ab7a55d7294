import { registerPlugin } from '@capacitor/core'
import type { ToastPlugin } from '@capacitor/toast'
import { element } from './element'
import { openMessage } from './modal'
import { isNative } from '../platform'

const showTime = 2000
const highestBar = 160

/** Where a dialog's backdrop is, `elementsFromPoint` finds the dialog, which ends further up. */
const isBar = (part: Element) =>
  part.clientHeight < highestBar &&
  part.getBoundingClientRect().bottom >= innerHeight - 1 &&
  /absolute|fixed|sticky/.test(getComputedStyle(part).position)

/** Height of the tab bar or footer button, also under a sheet that is about to close; 0 if there is none. */
function bottomBarHeight() {
  const bar = document.elementsFromPoint(innerWidth / 2, innerHeight - 1).find(isBar)
  return bar ? innerHeight - bar.getBoundingClientRect().top : 0
}

let hideShown = () => {}

const ownToast: ToastPlugin = {
  show: ({ text, position }) =>
    new Promise((resolve) => {
      hideShown()
      const toast = element('div', { class: 'device-toast', role: 'status' }, text)
      const place = () => (toast.style.bottom = position === 'center' ? '50%' : `${bottomBarHeight() + 16}px`)
      place()
      // Another page may come, with another bar. Below a dialog, no bar is found.
      const placing = setInterval(() => document.querySelector('dialog[open]') ?? place(), 100)
      const close = openMessage(toast)
      hideShown = () => {
        clearInterval(placing)
        clearTimeout(timer)
        hideShown = () => {}
        close()
        resolve()
      }
      const timer = setTimeout(hideShown, showTime)
    }),
}

const Toast = registerPlugin<ToastPlugin>('Toast', { web: ownToast })

/** Resolves when the toast is gone. A new toast replaces the current one. "center" is for when it is about the last row. */
export async function showToast(message: string, position: 'bottom' | 'center' = 'bottom'): Promise<void> {
  await Toast.show({ text: message, duration: 'short', position })
  // the native toast resolves as soon as it is shown
  if (isNative) await new Promise((resolve) => setTimeout(resolve, showTime))
}
