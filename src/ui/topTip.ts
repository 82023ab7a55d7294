import { createApp, h, ref } from 'vue'
import { t } from '@/i18n/messages'
import type { Icon } from './icons'
import TopTip from './TopTip.vue'

export type Tip = {
  text: string
  icon?: Icon
  closeButton?: boolean
  /** In milliseconds; 0 keeps the tip until it is closed. */
  closeTimeout?: number
  cssClass?: string
  /** For what is marked on the page: covers only its title, so that the mark stays free, and leaves with it. */
  overTitle?: boolean
  /** Hides the tip from screen readers, because the same message is announced elsewhere. */
  isRepeated?: boolean
  /** Makes the text a button. */
  onTap?: () => void
  /** Called when the user closes the tip with its button. */
  onDismiss?: () => void
}

const warning = (text: string): Tip => ({ text, icon: 'icon-exclamation-mark-circle' })

/** Shows a message at the top of the screen. A plain text is shown as an error message, with the warning icon. */
export function showToptip(content: string | Tip) {
  const options = typeof content === 'string' ? warning(content) : content
  const { closeTimeout = 2000, cssClass = 'SystemRed', onDismiss, ...tip } = options
  tip.text ||= t('General.UnknownError')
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
  if (tip.overTitle) document.addEventListener('page:beforeout', close, { once: true })
  return { close }
}

/** Shows an error message about something that is marked on the page. */
export const tipOverTitle = (text: string) => showToptip({ ...warning(text), overTitle: true })

/** Repeats a field's error message at the top, hidden from screen readers, which read it at the field. */
export const repeatAtTop = (text: string) => showToptip({ ...warning(text), overTitle: true, isRepeated: true })
