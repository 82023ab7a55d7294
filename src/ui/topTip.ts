import { createApp, h, ref } from 'vue'
import type { IconName } from './icons'
import TopTip from './TopTip.vue'

export type Tip = {
  text: string
  icon?: IconName
  closeButton?: boolean
  /** In milliseconds; 0 leaves the tip there until it is closed. */
  closeTimeout?: number
  cssClass?: string
  /** Something else on the screen says it aloud. */
  isRepeated?: boolean
  /** Makes the text a button. */
  onTap?: () => void
  /** The person has closed it by its button. */
  onDismiss?: () => void
}

/** Shows a message above everything and gives back the means to close it. */
export function showTopTip({ closeTimeout = 2000, cssClass = 'SystemRed', onDismiss, ...tip }: Tip) {
  const shown = ref(true)
  const close = () => {
    shown.value = false
  }
  const dismiss = () => {
    close()
    onDismiss?.()
  }
  const place = document.body.appendChild(document.createElement('div'))
  const onClosed = () => {
    app.unmount()
    place.remove()
  }
  const app = createApp(() => h(TopTip, { ...tip, cssClass, shown: shown.value, onClose: dismiss, onClosed }))
  app.mount(place)
  if (closeTimeout) setTimeout(close, closeTimeout)
  return { close }
}
